// The music that the page makes by itself. What sounds in a bar hangs on the mood and the bar's number alone, so that
// everybody at the table hears the same.

export interface Mood {
  /** Beats a minute, four to a bar. */
  bpm: number
  /** In hertz. */
  root: number
  /** In semitones above the root. */
  scale: readonly number[]
  padWave: OscillatorType
  padGain: number
  /** Without it nothing is plucked. */
  pluckGain?: number
  /** Two deep tones that never end. */
  drone?: true
  drums?: true
  /** A heartbeat. */
  pulse?: true
  /** A breath of wind. */
  air?: true
}

export const moodTable: Readonly<Record<string, Mood>> = {
  tavern: {
    bpm: 84,
    root: 220,
    scale: [0, 2, 4, 7, 9, 12, 14],
    padWave: 'triangle',
    padGain: 0.06,
    pluckGain: 0.09,
  },
  dungeon: {
    bpm: 60,
    root: 55,
    scale: [0, 1, 3, 6, 7, 8, 12],
    padWave: 'sawtooth',
    padGain: 0.05,
    drone: true,
    pulse: true,
  },
  battle: {
    bpm: 132,
    root: 110,
    scale: [0, 2, 3, 5, 7, 8, 10, 12],
    padWave: 'sawtooth',
    padGain: 0.04,
    pluckGain: 0.08,
    drone: true,
    drums: true,
  },
  wilds: {
    bpm: 72,
    root: 196,
    scale: [0, 2, 5, 7, 9, 12, 14, 16],
    padWave: 'sine',
    padGain: 0.07,
    pluckGain: 0.06,
    air: true,
  },
}

/** One thing that is heard. Times are in seconds, from the start of its bar. */
export type Sound = { at: number } & (
  | { voice: 'pad' | 'pluck'; frequency: number; gain: number; length: number }
  | { voice: 'kick' }
  | { voice: 'hat'; gain: number }
  | { voice: 'air'; length: number }
)

const BEATS = 4
/** In degrees of the scale; each lasts four bars. */
const CHORDS = [0, 5, 3, 4]
/** Bars in a phrase of the drums. */
const PHRASE = 8

/** Draws that come the same for everybody. */
export function seededRandom(seed: number): () => number {
  const after = (state: number) => (state * 9301 + 49297) % 233280
  let state = after(seed)
  return () => {
    state = after(state)
    return state / 233280
  }
}

const beatOf = ({ bpm }: Mood): number => 60 / bpm

/** In seconds. */
export const barOf = (mood: Mood): number => BEATS * beatOf(mood)

/**
 * So many seconds after the music began: the next bar that can still be played from its start, and when that is by
 * the clock of the sound. Bars and clock are in seconds.
 */
export function nextBar(
  sinceStart: number,
  bar: number,
  clock: number,
): { number: number; at: number } {
  const elapsed = Math.max(0, sinceStart)
  const number = Math.floor(elapsed / bar)
  const at = clock + 0.05 + number * bar - elapsed
  return at < clock ? { number: number + 1, at: at + bar } : { number, at }
}

export function soundsOfBar(mood: Mood, bar: number): Sound[] {
  const degree = CHORDS[Math.floor(bar / 4) % CHORDS.length] ?? 0
  const sounds = [...pads(mood, degree), ...plucks(mood, degree, seededRandom(bar + 1))]
  if (mood.drums) sounds.push(...drums(bar, beatOf(mood)))
  if (mood.pulse && bar % 2 === 0) sounds.push({ voice: 'kick', at: 0 })
  if (mood.air && bar % 4 === 0) sounds.push({ voice: 'air', at: 0, length: 4 * barOf(mood) })
  return sounds
}

function note({ root, scale }: Mood, degree: number, octave: number): number {
  const semitones = scale[degree % scale.length] ?? 0
  return root * 2 ** (semitones / 12 + octave + Math.floor(degree / scale.length))
}

/** A chord whose notes come in one after the other, and last a little into the next bar. */
function pads(mood: Mood, degree: number): Sound[] {
  const { padGain, drums } = mood
  const pad = (above: number, share: number, at: number, octave = 0): Sound => ({
    voice: 'pad',
    at,
    frequency: note(mood, degree + above, octave),
    gain: share * padGain,
    length: 1.05 * barOf(mood),
  })
  return [pad(0, 1, 0), pad(2, 0.8, 0.02), pad(4, 0.7, 0.04, drums ? -1 : 0)]
}

function plucks(mood: Mood, degree: number, random: () => number): Sound[] {
  const { pluckGain, drums } = mood
  if (pluckGain === undefined) return []
  const beat = beatOf(mood)
  const [often, octave] = drums ? [0.85, 0] : [0.45, 1]
  const sounds: Sound[] = []
  for (let eighth = 0; eighth < 2 * BEATS; eighth++) {
    if (random() >= often) continue
    sounds.push({
      voice: 'pluck',
      at: (eighth * beat) / 2,
      frequency: note(mood, degree + Math.floor(random() * 5), octave),
      gain: pluckGain * (0.6 + random() * 0.5),
      length: beat,
    })
  }
  return sounds
}

function drums(bar: number, beat: number): Sound[] {
  const sounds: Sound[] = []
  for (let count = 0; count < BEATS; count++) {
    const at = count * beat
    sounds.push({ voice: 'kick', at }, { voice: 'hat', at: at + beat / 2, gain: 0.05 })
    if (count % 2 === 1) sounds.push({ voice: 'hat', at, gain: 0.12 })
  }
  if (bar % PHRASE === PHRASE - 1) {
    for (let quarter = 0; quarter < 4; quarter++) {
      sounds.push({ voice: 'kick', at: (BEATS - 1 + quarter / 4) * beat })
    }
  }
  return sounds
}
