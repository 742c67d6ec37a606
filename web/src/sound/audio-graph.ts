// One audio context for the whole page: effects and music, each with a volume of its own, under one master.
import { getSettings, type Settings, subscribeSettings } from '../stored/settings.ts'

/** Seconds in which a volume moves most of the way, so that nothing clicks. */
const GLIDE = 0.02
const GESTURES = ['pointerdown', 'keydown', 'touchstart']

interface AudioGraph {
  context: AudioContext
  masterGain: GainNode
  effectsGain: GainNode
  musicGain: GainNode
}

let graph: AudioGraph | null = null
const runningListeners = new Set<() => void>()

/** Made on first use; null where the page has no sound. */
function audioGraph(): AudioGraph | null {
  graph ??= makeGraph()
  return graph
}

function makeGraph(): AudioGraph | null {
  if (typeof AudioContext === 'undefined') return null
  const context = new AudioContext()
  const gainInto = (next: AudioNode) => {
    const gain = context.createGain()
    gain.connect(next)
    return gain
  }
  const masterGain = gainInto(context.destination)
  const made = {
    context,
    masterGain,
    effectsGain: gainInto(masterGain),
    musicGain: gainInto(masterGain),
  }
  applyAudioSettings(made, getSettings())
  subscribeSettings((settings) => applyAudioSettings(made, settings))
  context.addEventListener('statechange', () => {
    if (context.state === 'running') for (const listener of runningListeners) listener()
  })
  // A browser keeps a page silent until somebody has touched it, and may silence it again later.
  const resumeAudio = () => {
    if (context.state !== 'running') context.resume().catch(() => {})
  }
  for (const gesture of GESTURES) {
    window.addEventListener(gesture, resumeAudio, { passive: true })
  }
  return made
}

function audioLevels({ muted, volume, sfxVolume, musicVolume }: Settings) {
  return { masterGain: muted ? 0 : volume, effectsGain: sfxVolume, musicGain: musicVolume }
}

function applyAudioSettings(made: AudioGraph, settings: Settings): void {
  const levels = audioLevels(settings)
  const move = (node: GainNode, level: number) =>
    node.gain.setTargetAtTime(level, made.context.currentTime, GLIDE)
  move(made.masterGain, levels.masterGain)
  move(made.effectsGain, levels.effectsGain)
  move(made.musicGain, levels.musicGain)
}

export const getAudioContext = () => audioGraph()?.context ?? null
export const getEffectsGain = () => audioGraph()?.effectsGain ?? null
export const getMusicGain = () => audioGraph()?.musicGain ?? null
export const isAudioRunning = () => graph?.context.state === 'running'

/** Calls back each time sound begins to be heard. */
export function onAudioRunning(listener: () => void): () => void {
  runningListeners.add(listener)
  return () => runningListeners.delete(listener)
}
