// Brass and timpani for a natural 20, made here like every other sound.
import { getAudioContext, getEffectsGain } from '../sound/audio-graph.ts'
import {
  type Cue,
  envelope,
  filter,
  glide,
  later,
  oscillator,
  play,
  SILENCE,
} from '../sound/voices.ts'
import { getSettings } from '../stored/settings.ts'

/** How loud each partial of a note is, from its own pitch upwards. */
const brassHarmonics = [1, 0.62, 0.42, 0.26, 0.17, 0.1, 0.06, 0.035]

let splashBus: GainNode | null = null
const started = new Set<AudioScheduledSourceNode>()

export function playFanfare(): void {
  const { muted, sfx, intensity } = getSettings()
  const context = getAudioContext()
  const effects = getEffectsGain()
  if (muted || !sfx || !effects || context?.state !== 'running') return
  if (!splashBus) {
    splashBus = context.createGain()
    splashBus.connect(effects)
  }
  const cue = { context, out: splashBus, start: context.currentTime + 0.02 }
  splashBus.gain.cancelScheduledValues(0)
  splashBus.gain.setValueAtTime(1, cue.start)

  const light = intensity === 'light'
  const loud = light ? 0.6 : 1
  brassNote(cue, 392, { length: 0.17, peak: 0.13 * loud })
  brassNote(later(cue, 0.17), 523.25, { length: 0.17, peak: 0.15 * loud })
  brassNote(later(cue, 0.34), 659.25, { length: 0.2, peak: 0.17 * loud })
  timpaniHit(cue, 98, { length: 0.35, peak: 0.28 * loud })

  const chord = later(cue, 0.56)
  brassNote(chord, 783.99, { length: 0.95, peak: 0.2 * loud, brightness: 1.15 })
  brassNote(chord, 659.25, { length: 0.95, peak: 0.13 * loud })
  brassNote(chord, 523.25, { length: 0.95, peak: 0.12 * loud })
  if (!light) brassNote(later(chord, 0.02), 1046.5, { length: 0.8, peak: 0.07 })
  timpaniHit(chord, 98, { length: 1, peak: 0.45 * loud })
}

/** At once, but without a click. */
export function silenceSplash(): void {
  if (!splashBus) return
  const { gain, context } = splashBus
  const now = context.currentTime
  gain.cancelScheduledValues(now)
  gain.setValueAtTime(gain.value, now)
  gain.linearRampToValueAtTime(SILENCE, now + 0.012)
  for (const source of started) source.stop(now + 0.02)
  started.clear()
}

function sound(source: AudioScheduledSourceNode, start: number, length: number): void {
  started.add(play(source, start, length))
  source.addEventListener('ended', () => started.delete(source))
}

function brassNote(
  { context, out, start }: Cue,
  pitch: number,
  { length = 0.5, peak = 0.22, brightness = 1 } = {},
): void {
  const end = start + length
  const loudness = context.createGain()
  glide(loudness.gain, start, 0.022, SILENCE, peak)
  loudness.gain.setValueAtTime(peak, start + Math.max(0.03, 0.72 * length))
  loudness.gain.exponentialRampToValueAtTime(SILENCE, end)

  // The blare: a note opens as it is blown, and closes again.
  const mouth = filter(context, 'lowpass', 1.4 * pitch, 0.9)
  glide(mouth.frequency, start, 0.06, 1.4 * pitch, Math.min(11_000, 9 * pitch * brightness))
  mouth.frequency.exponentialRampToValueAtTime(Math.min(9000, 5.5 * pitch * brightness), end)
  const bell = filter(context, 'peaking', 1200, 1.1)
  bell.gain.value = 5
  loudness.connect(mouth).connect(bell).connect(out)

  const vibrato = oscillator(context, 'sine')
  vibrato.frequency.value = 5.4
  const depth = context.createGain()
  depth.gain.setValueAtTime(0, start)
  depth.gain.setValueAtTime(0, start + 0.45 * length)
  depth.gain.linearRampToValueAtTime(0.005 * pitch, end)
  vibrato.connect(depth)
  sound(vibrato, start, length + 0.1)

  for (const [index, weight] of brassHarmonics.entries()) {
    const partial = oscillator(context, 'sine')
    const frequency = pitch * (index + 1)
    glide(partial.frequency, start, 0.04, 0.972 * frequency, frequency)
    depth.connect(partial.frequency)
    const share = context.createGain()
    share.gain.value = weight / brassHarmonics.length
    partial.connect(share).connect(loudness)
    sound(partial, start, length + 0.1)
  }
}

function timpaniHit(cue: Cue, pitch = 96, { length = 0.9, peak = 0.5 } = {}): void {
  const skin = oscillator(cue.context, 'sine')
  glide(skin.frequency, cue.start, 0.08, 1.6 * pitch, pitch)
  skin.connect(envelope(cue, 0.006, peak, length - 0.006))
  sound(skin, cue.start, length + 0.05)
}
