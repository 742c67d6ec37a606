import { useCallback, useEffect, useState } from 'react'
import { getAudioContext } from '../sound/audio-graph.ts'
import { getSettings } from '../stored/settings.ts'
import { playFanfare, silenceSplash } from './fanfare.ts'
import { splashSeen } from './splash-seen.ts'

type Phase = 'rolling' | 'landed' | 'lifting' | 'gone'

export const BEST = 20
export const WORST = 1

const ROLL_MS = 1150
/** A page in the background gets no frames. */
const LANDED_BY_MS = 1650
const HOLD_MS = 2200
const HOLD_LONG_MS = 3400
const LIFT_MS = 900
const GESTURES = ['pointerdown', 'keydown', 'wheel', 'touchmove'] as const

/** Rolls the die, lets it lie for a while and leaves; sooner when somebody wants to go on. */
export function useSplash(face: number, calm: boolean) {
  const [phase, setPhase] = useState<Phase>(calm ? 'landed' : 'rolling')
  /** Of the roll, 0 to 1. */
  const [progress, setProgress] = useState(calm ? 1 : 0)
  const [killed, setKilled] = useState(false)
  const showing = phase === 'rolling' || phase === 'landed'

  useEffect(() => {
    splashSeen()
    // It takes a moment to be ready.
    if (face === BEST && !calm) getAudioContext()
  }, [face, calm])

  const leave = useCallback((byHand: boolean) => {
    silenceSplash()
    setKilled(byHand)
    setPhase('lifting')
  }, [])
  useEffect(() => {
    if (!showing) return
    const kill = (event: Event) => {
      // It would send the form under the splash, which nobody has seen yet.
      if (event instanceof KeyboardEvent && event.key === 'Enter') event.preventDefault()
      leave(true)
    }
    for (const gesture of GESTURES) window.addEventListener(gesture, kill)
    return () => {
      for (const gesture of GESTURES) window.removeEventListener(gesture, kill)
    }
  }, [showing, leave])

  useEffect(() => {
    if (phase !== 'rolling') return
    const start = performance.now()
    const land = () => {
      setProgress(1)
      setPhase('landed')
    }
    const step = (now: number) => {
      const rolled = Math.max(0, now - start) / ROLL_MS
      if (rolled >= 1) return land()
      setProgress(rolled)
      frame = requestAnimationFrame(step)
    }
    let frame = requestAnimationFrame(step)
    const timer = setTimeout(land, LANDED_BY_MS)
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
    }
  }, [phase])

  useEffect(() => {
    if (phase !== 'landed') return
    if (face === BEST && !calm && getSettings().effects) playFanfare()
    const hold = face === BEST || face === WORST ? HOLD_LONG_MS : HOLD_MS
    const timer = setTimeout(() => leave(false), hold)
    return () => clearTimeout(timer)
  }, [phase, face, calm, leave])

  useEffect(() => {
    if (phase !== 'lifting') return
    const timer = setTimeout(() => setPhase('gone'), LIFT_MS)
    return () => clearTimeout(timer)
  }, [phase])

  return { phase, progress, killed }
}
