// Which animation a roll shows on the map, decided once so that the whole table sees the same one.
import { FX_KINDS, type Fx, type FxKind, type Token } from '../../protocol/index.ts'

/** The chance that a missile is golden. */
export const GOLD_ODDS = 1 / 20

export interface AnimatedRoll {
  attack?: boolean
  damage?: boolean
  /** Whether the row's list is one of spells. */
  casting?: boolean
  /** The row's catalog entry. */
  entry?: Record<string, unknown> | null
  row?: { values: Record<string, unknown> } | null
}

/** Null when the roll shows nothing, as a weapon's damage does. */
export function effectForRoll({
  attack = false,
  damage = false,
  casting = false,
  entry = null,
  row = null,
}: AnimatedRoll): FxKind | null {
  const own = row?.values.fx
  const named = kindNamed(own && own !== 'None' ? own : entry?.fx)
  if (!casting) return attack ? (named ?? 'swing') : null
  if (named && named !== 'cast') return attack || damage ? named : null
  return attack ? 'bolt' : null
}

export function effectForCast(): FxKind {
  return 'cast'
}

export function variantFor(kind: FxKind): Fx['variant'] {
  return kind === 'missile' && Math.random() < GOLD_ODDS ? 'gold' : null
}

type Placed = Pick<Token, 'id' | 'x' | 'y'>

/** The effect as one seat gets it: an arrow that flies into the fog doesn't say where it lands. */
export function forViewer(
  effect: Pick<Fx, 'id' | 'kind' | 'variant' | 'at'>,
  fromToken: Placed | null,
  toToken: Placed | null,
  visible: 'all' | ReadonlySet<string>,
): Fx {
  const placeOf = (token: Placed | null) =>
    token && (visible === 'all' || visible.has(token.id)) ? { x: token.x, y: token.y } : null
  return { ...effect, from: placeOf(fromToken), to: placeOf(toToken) }
}

function kindNamed(name: unknown): FxKind | null {
  return FX_KINDS.find((kind) => kind === name) ?? null
}
