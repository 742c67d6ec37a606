// How big the game window opens: what a screen may be offered, and what a saved choice means on today's.
import { record } from '../../ground/input/read.ts'
import type { WindowChoice } from '../bridge-contract.ts'
import type { Size } from '../shell/shell.ts'

/** Where the choice is kept, in the user's data folder: an object with the chosen id as its `window`. */
export const FILE = 'window.json'

/** The game window's own minimum. */
export const MIN_WIDTH = 900
export const MIN_HEIGHT = 600

export const FIT = { id: 'fit', label: 'Fit to screen (recommended)' } as const
export const FULLSCREEN = { id: 'fullscreen', label: 'Fullscreen — no title bar' } as const

type SizeChoice = WindowChoice & Size

/** The biggest first. */
export const SIZES: readonly SizeChoice[] = [
  { id: '3840x2160', width: 3840, height: 2160, label: '4K — 3840 × 2160' },
  { id: '2560x1440', width: 2560, height: 1440, label: '1440p — 2560 × 1440' },
  { id: '1920x1080', width: 1920, height: 1080, label: '1080p — 1920 × 1080' },
  { id: '1600x900', width: 1600, height: 900, label: '1600 × 900' },
  { id: '1366x768', width: 1366, height: 768, label: '1366 × 768' },
  { id: '1280x720', width: 1280, height: 720, label: '1280 × 720' },
]

export type ResolvedChoice =
  | (typeof FIT & { kind: 'fit' })
  | (typeof FULLSCREEN & { kind: 'fullscreen' })
  | (SizeChoice & { kind: 'size' })

export function choicesFor(work: Partial<Size>): WindowChoice[] {
  return [FIT, FULLSCREEN, ...sizesFor(work)]
}

export function isChoice(id: unknown, work: Partial<Size>): boolean {
  return choicesFor(work).some((choice) => choice.id === id)
}

/** A size that today's screen can't show falls back to the whole screen, and counts again on one that can. */
export function resolve(saved: unknown, work: Partial<Size>): ResolvedChoice {
  const { window: id } = record(saved)
  if (id === FULLSCREEN.id) return { ...FULLSCREEN, kind: 'fullscreen' }
  const size = sizesFor(work).find((choice) => choice.id === id)
  return size ? { ...size, kind: 'size' } : { ...FIT, kind: 'fit' }
}

function sizesFor(work: Partial<Size>): SizeChoice[] {
  const [width, height] = [whole(work.width), whole(work.height)]
  return SIZES.filter(
    (size) =>
      size.width <= width &&
      size.height <= height &&
      size.width >= MIN_WIDTH &&
      size.height >= MIN_HEIGHT,
  )
}

function whole(side = 0): number {
  return Math.max(0, Math.floor(side))
}
