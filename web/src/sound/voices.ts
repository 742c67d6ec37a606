// The sounds that are made here rather than recorded. Every voice plays into a node from a given moment of the
// audio clock, and ends by itself. Times are in seconds, pitches in hertz.

/** Where a voice plays, and from when. */
export interface Cue {
  context: BaseAudioContext
  out: AudioNode
  start: number
}

export const later = (cue: Cue, seconds: number): Cue => ({ ...cue, start: cue.start + seconds })

/** An exponential ramp can't reach zero. */
export const SILENCE = 0.0001
const NOISE_LENGTH = 2

export function glide(
  param: AudioParam,
  start: number,
  length: number,
  from: number,
  to: number,
): void {
  param.setValueAtTime(from, start)
  param.exponentialRampToValueAtTime(to, start + length)
}

/** Swells to its peak and dies away; what is to be heard is connected to it. */
export function envelope(
  { context, out, start }: Cue,
  attack: number,
  peak: number,
  decay: number,
) {
  const node = context.createGain()
  glide(node.gain, start, attack, SILENCE, Math.max(2 * SILENCE, peak))
  node.gain.exponentialRampToValueAtTime(SILENCE, start + attack + decay)
  node.connect(out)
  return node
}

let noise: AudioBuffer | null = null

/** White noise without end. All of it comes from one buffer. */
export function noiseSource(context: BaseAudioContext): AudioBufferSourceNode {
  const { sampleRate } = context
  if (noise?.sampleRate !== sampleRate) {
    noise = context.createBuffer(1, NOISE_LENGTH * sampleRate, sampleRate)
    const samples = noise.getChannelData(0)
    for (let i = 0; i < samples.length; i++) samples[i] = Math.random() * 2 - 1
  }
  const source = context.createBufferSource()
  source.buffer = noise
  source.loop = true
  return source
}

export function filter(
  context: BaseAudioContext,
  type: BiquadFilterType,
  frequency: number,
  q = 1,
) {
  const node = context.createBiquadFilter()
  node.type = type
  node.frequency.value = frequency
  node.Q.value = q
  return node
}

/** Answers the source, for who may have to end it early. */
export function play<Source extends AudioScheduledSourceNode>(
  source: Source,
  start: number,
  length: number,
): Source {
  source.start(start)
  source.stop(start + length)
  return source
}

export function oscillator(context: BaseAudioContext, type: OscillatorType) {
  const source = context.createOscillator()
  source.type = type
  return source
}

/** Something heavy lands. */
export function thump(cue: Cue, { from = 120, to = 40, length = 0.25, peak = 0.6 } = {}): void {
  const source = oscillator(cue.context, 'sine')
  glide(source.frequency, cue.start, length, from, to)
  source.connect(envelope(cue, 0.004, peak, length))
  play(source, cue.start, length + 0.05)
}

/** Something small cracks. */
export function click(cue: Cue, { length = 0.06, peak = 0.7 } = {}): void {
  const source = noiseSource(cue.context)
  const bright = filter(cue.context, 'highpass', 1800)
  source.connect(bright).connect(envelope(cue, 0.002, peak, length))
  play(source, cue.start, length + 0.02)
}

/** A chord, note after note. */
export function arpeggio(
  cue: Cue,
  notes: readonly number[],
  { step = 0.07, length = 0.5, peak = 0.12, type = 'sine' as OscillatorType } = {},
): void {
  for (const [index, frequency] of notes.entries()) {
    const note = later(cue, index * step)
    const source = oscillator(cue.context, type)
    source.frequency.value = frequency
    source.connect(envelope(note, 0.02, peak, length))
    play(source, note.start, length + 0.1)
  }
}

export function boom(cue: Cue): void {
  thump(cue, { from: 90, to: 28, length: 0.7, peak: 0.9 })
  const source = noiseSource(cue.context)
  const dulling = filter(cue.context, 'lowpass', 1200)
  glide(dulling.frequency, cue.start, 0.8, 1200, 120)
  source.connect(dulling).connect(envelope(cue, 0.01, 0.6, 0.8))
  play(source, cue.start, 0.9)
}

/** Something passes through the air. */
export function whoosh(
  cue: Cue,
  { from = 400, to = 1800, length = 0.28, peak = 0.35, q = 1.2 } = {},
): void {
  const source = noiseSource(cue.context)
  const band = filter(cue.context, 'bandpass', from, q)
  glide(band.frequency, cue.start, length, from, to)
  source.connect(band).connect(envelope(cue, 0.4 * length, peak, 0.6 * length))
  play(source, cue.start, length + 0.05)
}

/** Something crackles with magic. */
export function zap(
  cue: Cue,
  { from = 900, to = 220, length = 0.18, peak = 0.25, type = 'square' as OscillatorType } = {},
): void {
  const source = oscillator(cue.context, type)
  glide(source.frequency, cue.start, length, from, to)
  const soft = filter(cue.context, 'lowpass', 2400)
  source.connect(soft).connect(envelope(cue, 0.01, peak, length))
  play(source, cue.start, length + 0.05)
}
