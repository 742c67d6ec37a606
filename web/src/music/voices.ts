// The instruments of the moods. Each plays one sound from its cue on, and answers what has to be stopped to end it
// early. Times are in seconds.
import {
  type Cue,
  envelope,
  filter,
  glide,
  noiseSource,
  oscillator,
  play,
  SILENCE,
} from '../sound/voices.ts'

interface Tone {
  frequency: number
  gain: number
  length: number
}

export function pad(cue: Cue, { frequency, gain, length }: Tone, wave: OscillatorType) {
  const source = oscillator(cue.context, wave)
  source.frequency.value = frequency
  source.connect(envelope(cue, 0.3 * length, gain, 0.7 * length))
  return play(source, cue.start, length + 0.05)
}

export function pluck(cue: Cue, { frequency, gain, length }: Tone) {
  const source = oscillator(cue.context, 'triangle')
  source.frequency.value = frequency
  source.connect(envelope(cue, 0.01, gain, 0.9 * length - 0.01))
  return play(source, cue.start, length)
}

export function kick({ context, out, start }: Cue) {
  const source = oscillator(context, 'sine')
  glide(source.frequency, start, 0.18, 150, 40)
  const loudness = context.createGain()
  glide(loudness.gain, start, 0.22, 0.5, SILENCE)
  source.connect(loudness).connect(out)
  return play(source, start, 0.25)
}

export function hat({ context, out, start }: Cue, gain: number) {
  const source = noiseSource(context)
  const loudness = context.createGain()
  glide(loudness.gain, start, 0.05, gain, SILENCE)
  source
    .connect(filter(context, 'highpass', 6000))
    .connect(loudness)
    .connect(out)
  return play(source, start, 0.06)
}

export function air({ context, out, start }: Cue, length: number) {
  const source = noiseSource(context)
  const band = filter(context, 'bandpass', 300, 0.6)
  const loudness = context.createGain()
  const swell = (param: AudioParam, low: number, high: number) => {
    param.setValueAtTime(low, start)
    param.linearRampToValueAtTime(high, start + length / 2)
    param.linearRampToValueAtTime(low, start + length)
  }
  swell(band.frequency, 300, 700)
  swell(loudness.gain, SILENCE, 0.03)
  source.connect(band).connect(loudness).connect(out)
  return play(source, start, length)
}

/** Sounds until it is stopped. */
export function drone({ context, out, start }: Cue, frequency: number, cents: number) {
  const source = oscillator(context, 'sawtooth')
  source.frequency.value = frequency
  source.detune.value = cents
  const loudness = context.createGain()
  loudness.gain.value = 0.035
  source.connect(loudness).connect(out)
  source.start(start)
  return source
}
