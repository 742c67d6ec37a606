import { expect, test } from 'vitest'
import type { Fx } from '../../../protocol/index.ts'
import { piecesOf } from './pieces-of.ts'
import { travelTime } from './travel-time.ts'

const SIZE = { w: 900, h: 600 }
const FULL = { light: false, still: false }
const FRAME = 1 / 60
const archer = { x: 0.2, y: 0.5 }
const beside = { x: 0.25, y: 0.5 }
const far = { x: 0.7, y: 0.4 }

const effect = (shown: Partial<Fx>): Fx => ({
  id: 'e1',
  kind: 'arrow',
  variant: null,
  at: 0,
  from: archer,
  to: far,
  ...shown,
})

/** Seconds until nothing of it is left. */
function lasts(shown: Partial<Fx>, manner = FULL): number {
  let pieces = piecesOf(effect(shown), SIZE, manner)
  let frames = 0
  for (; pieces.length > 0 && frames < 600; frames++) {
    pieces = pieces.filter((piece) => piece.update(FRAME))
  }
  return frames * FRAME
}

const flight = (kind: Fx['kind']) => travelTime(kind, archer, far)
const FLASH = 0.95
const BLAST = 1.25

test.each<[string, Partial<Fx>, number]>([
  ['an arrow bursts where it lands', { kind: 'arrow' }, flight('arrow') + FLASH],
  ['a fireball bursts for longer', { kind: 'fireball' }, flight('fireball') + BLAST],
  ['the last of three missiles comes later', { kind: 'missile' }, flight('missile') + 0.18 + FLASH],
  ['a fireball into the dark bursts at once', { kind: 'fireball', to: null }, BLAST],
  ['a swing sparks on who stands beside', { kind: 'swing', to: beside }, 0.18 + FLASH],
  ['a swing at somebody far off meets nothing', { kind: 'swing' }, 0.32],
  ['a spell glows round its caster', { kind: 'cast', to: null }, 1],
  ['an attack by somebody unseen isn’t drawn', { from: null }, 0],
])('%s, and then the map is clear again', (_what, shown, seconds) => {
  expect(Math.abs(lasts(shown) - seconds)).toBeLessThan(3 * FRAME)
})

test('whoever wants nothing to move sees no flight', () => {
  const manner = { light: false, still: true }
  expect(lasts({ kind: 'fireball' }, manner)).toBeLessThan(flight('fireball'))
})
