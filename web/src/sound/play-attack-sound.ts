import type { Fx, FxKind } from '../../../protocol/index.ts'
import { getSettings } from '../stored/settings.ts'
import { getAudioContext, getEffectsGain } from './audio-graph.ts'
import { arpeggio, boom, type Cue, click, later, thump, whoosh, zap } from './voices.ts'

interface Shot {
  /** Seconds until it lands; 0 when it doesn't fly. */
  travel: number
  gold: boolean
  light: boolean
}

/** A sound for an attack or a spell: at once where it starts, and again where it lands. */
export function playAttackSound(
  kind: FxKind,
  { variant = null, travel = 0 }: { variant?: Fx['variant']; travel?: number } = {},
): void {
  const { effects, sfx, muted, intensity } = getSettings()
  if (!effects || !sfx || muted) return
  const context = getAudioContext()
  const out = getEffectsGain()
  if (!out || context?.state !== 'running') return
  const cue = { context, out, start: context.currentTime + 0.01 }
  SOUNDS[kind]?.(cue, { travel, gold: variant === 'gold', light: intensity === 'light' })
}

const VOLLEY = [0, 0.09, 0.18]

const SOUNDS: Partial<Record<string, (cue: Cue, shot: Shot) => void>> = {
  swing(cue, { travel }) {
    whoosh(cue, { from: 300, to: 1400, length: 0.22, peak: 0.35 })
    if (travel) thump(later(cue, 0.16), { from: 160, to: 60, length: 0.12, peak: 0.35 })
  },
  arrow(cue, { travel }) {
    whoosh(cue, { from: 1200, to: 3200, length: 0.16, peak: 0.18, q: 3 })
    thump(later(cue, travel), { from: 220, to: 70, length: 0.09, peak: 0.45 })
  },
  bullet(cue, { travel, light }) {
    click(cue, { length: 0.05, peak: 0.8 })
    thump(cue, { from: 150, to: 45, length: 0.16, peak: 0.5 })
    if (!light) click(later(cue, travel), { length: 0.03, peak: 0.3 })
  },
  bolt(cue, { travel }) {
    zap(cue, { from: 1100, to: 260, length: 0.2, peak: 0.2 })
    zap(later(cue, travel), { from: 500, to: 120, length: 0.12, peak: 0.15, type: 'sawtooth' })
  },
  fireball(cue, { travel }) {
    whoosh(cue, { from: 200, to: 900, length: Math.max(0.3, travel), peak: 0.3, q: 0.8 })
    boom(later(cue, travel))
  },
  missile(cue, { travel, gold }) {
    const landing = later(cue, travel)
    for (const delay of VOLLEY) {
      const [start, end] = [later(cue, delay), later(landing, delay)]
      zap(start, { from: 700, to: 1500, length: 0.16, peak: 0.16, type: 'triangle' })
      zap(end, { from: 900, to: 300, length: 0.1, peak: 0.18 })
    }
    if (gold) arpeggio(landing, [1318, 1568, 2093, 2637], { step: 0.06, length: 0.9, peak: 0.1 })
  },
  cast(cue, { light }) {
    arpeggio(cue, [523, 659, 784, 1047], { step: 0.05, length: 0.6, peak: light ? 0.06 : 0.1 })
    whoosh(cue, { from: 600, to: 2400, length: 0.5, peak: 0.08, q: 2 })
  },
}
