import type { Milliseconds } from '../../../protocol/index.ts'
import { getAudioContext, getMusicGain } from '../sound/audio-graph.ts'
import { type Cue, later, SILENCE } from '../sound/voices.ts'
import { barOf, type Mood, moodTable, nextBar, type Sound, soundsOfBar } from './moods.ts'
import { air, drone, hat, kick, pad, pluck } from './voices.ts'

const TICK_MS: Milliseconds = 100
/** Seconds that a bar is handed over before it begins. */
const AHEAD = 0.35
/** Seconds in which a volume moves most of the way. */
const GLIDE = 0.05
const FADE = 0.15
const FADED_MS: Milliseconds = 600

interface MoodPlayer {
  key: string
  setVolume(volume: number): void
  stop(): void
}

let current: MoodPlayer | null = null

/** The one that plays. */
export const currentMood = (): MoodPlayer | null => current

/**
 * Plays a mood in place of the one before, at the bar where everybody else is. Answers whether it can be heard: a
 * browser may keep the page silent until somebody has touched it, and then it has to be played again.
 */
export function playMood(
  key: string,
  { startedAt = Date.now(), volume = 1 }: { startedAt?: Milliseconds; volume?: number } = {},
): boolean {
  current?.stop()
  const mood = Object.hasOwn(moodTable, key) ? moodTable[key] : undefined
  const context = getAudioContext()
  const out = getMusicGain()
  if (!mood || !out || context?.state !== 'running') return false
  current = { key, ...startMood(mood, startedAt, volume, context, out) }
  return true
}

function startMood(
  mood: Mood,
  startedAt: Milliseconds,
  volume: number,
  context: AudioContext,
  out: AudioNode,
): Omit<MoodPlayer, 'key'> {
  const loudness = context.createGain()
  loudness.gain.value = volume
  const soft = context.createBiquadFilter()
  soft.frequency.value = mood.drums ? 2600 : 1400
  loudness.connect(soft).connect(out)

  const sounding = new Set<AudioScheduledSourceNode>()
  const keep = (source: AudioScheduledSourceNode) => {
    sounding.add(source)
    source.addEventListener('ended', () => sounding.delete(source))
  }
  const bar = barOf(mood)
  const cueAt = (start: number): Cue => ({ context, out: loudness, start })
  if (mood.drone) {
    for (const cents of [-7, 7]) keep(drone(cueAt(context.currentTime), mood.root / 2, cents))
  }

  const inStep = () => nextBar((Date.now() - startedAt) / 1000, bar, context.currentTime)
  let next = inStep()
  const tick = () => {
    // A computer that slept would otherwise play all that it missed at once.
    if (next.at < context.currentTime - bar) next = inStep()
    while (next.at < context.currentTime + AHEAD) {
      for (const sound of soundsOfBar(mood, next.number)) {
        keep(play(later(cueAt(next.at), sound.at), sound, mood.padWave))
      }
      next = { number: next.number + 1, at: next.at + bar }
    }
  }
  tick()
  const ticking = setInterval(tick, TICK_MS)
  return {
    setVolume(to) {
      loudness.gain.setTargetAtTime(to, context.currentTime, GLIDE)
    },
    stop() {
      current = null
      clearInterval(ticking)
      loudness.gain.setTargetAtTime(SILENCE, context.currentTime, FADE)
      setTimeout(() => {
        for (const source of sounding) source.stop()
        soft.disconnect()
      }, FADED_MS)
    },
  }
}

function play(cue: Cue, sound: Sound, padWave: OscillatorType): AudioScheduledSourceNode {
  switch (sound.voice) {
    case 'pad':
      return pad(cue, sound, padWave)
    case 'pluck':
      return pluck(cue, sound)
    case 'kick':
      return kick(cue)
    case 'hat':
      return hat(cue, sound.gain)
    case 'air':
      return air(cue, sound.length)
  }
}
