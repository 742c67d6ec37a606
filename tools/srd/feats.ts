// Feats, and the options that a sorcerer and a warlock choose from.
import { type Entry, entry } from './entry.ts'
import type { Facts, FeatFact } from './facts.ts'
import { capital, keyOf } from './words.ts'

export const FIGHTING_STYLES = 'Fighting styles'
export const EPIC_BOONS = 'Epic boons'
/** What a feat at levels 4, 8 and so on may be. */
export const ORDINARY_FEATS = ['General feats', 'Origin feats']

const GROUPS: Record<string, string> = {
  origin: 'Origin feats',
  general: 'General feats',
  'fighting style': FIGHTING_STYLES,
  'epic boon': EPIC_BOONS,
}

function increase(of: FeatFact): Record<string, unknown> | undefined {
  const told = of.abilityIncrease
  if (!told) return undefined
  if (told.choose) return { choose: 'any', amount: 2, split: true, max: told.max }
  const choose = told.from?.length === 6 ? 'any' : told.from
  return { choose, amount: told.bonus, max: told.max }
}

/** The table takes off the damage of a hit only once. */
const BY_HAND: Record<string, string> = {
  'savage-attacker': ' Roll it by hand the second time.',
}

export function featText(of: FeatFact): string {
  return of.summary + (BY_HAND[of.key] ?? '')
}

export function feats(facts: Facts): Entry[] {
  return facts.feats.map((of) =>
    entry({
      key: keyOf(of.key),
      name: of.name,
      group: GROUPS[of.category],
      description: featText(of),
      prerequisite: of.prerequisite ?? undefined,
      repeatable: of.repeatable,
      increase: increase(of),
    }),
  )
}

export const METAMAGIC = 'Metamagic'
export const INVOCATION = 'Invocation'

/** The warlock level in "Warlock 5, Pact of the Blade". */
function warlockLevel(prerequisite: string | null | undefined): number | undefined {
  const level = /^Warlock (\d+)/.exec(prerequisite ?? '')?.[1]
  return level ? Number(level) : undefined
}

export function classOptions(facts: Facts): Entry[] {
  return facts.classOptions.map((of) =>
    entry({
      key: keyOf(of.key),
      name: of.name,
      group: of.kind === 'metamagic' ? METAMAGIC : INVOCATION,
      kind: capital(of.kind),
      points: of.sorceryPoints,
      minLevel: warlockLevel(of.prerequisite),
      prerequisite: of.prerequisite ?? undefined,
      repeatable: of.repeatable,
      description: of.summary,
    }),
  )
}
