// The fifteen conditions, and what each does to the rolls of whoever has it and of whoever aims at them.

import type { Entry } from './entry.ts'
import type { Facts } from './facts.ts'
import { capital, keyOf } from './words.ts'

export interface Clause {
  on?: 'self' | 'against'
  rolls: string[]
  mode: 'advantage' | 'disadvantage'
  when?: 'melee' | 'ranged'
  note?: string
}

const FAILS = 'fails by itself'

export function better(rolls: string[], more: Omit<Clause, 'rolls' | 'mode'> = {}): Clause {
  return { rolls, mode: 'advantage', ...more }
}
export function worse(rolls: string[], more: Omit<Clause, 'rolls' | 'mode'> = {}): Clause {
  return { rolls, mode: 'disadvantage', ...more }
}

const EASY_TARGET = better(['attack'], { on: 'against' })
const HARD_TARGET = worse(['attack'], { on: 'against' })
const HELPLESS = [EASY_TARGET, worse(['strSave', 'dexSave'], { note: FAILS })]
const SLOW_START = worse(['init'])
const LYING = [
  worse(['attack']),
  better(['attack'], { on: 'against', when: 'melee' }),
  worse(['attack'], { on: 'against', when: 'ranged' }),
]

const CLOSE_HIT = ' For a hit from within 5 ft roll its dice once more by hand.'

/** What the table has to see to itself, since it depends on more than the condition. */
const BY_HAND: Record<string, string> = {
  exhaustion:
    ' Count the levels on the sheet, and take one off after a Long Rest: the sheet takes them off your rolls.',
  grappled: ' Put Disadvantage on yourself to attack somebody else.',
  paralyzed: CLOSE_HIT,
  unconscious: CLOSE_HIT,
}

interface Effect {
  affects?: Clause[]
  vision?: Record<string, unknown>
  resistances?: string[]
  /** Anybody who looks sees it, so players are told of it on a monster. */
  obvious?: boolean
}

function effects(everyType: string[]): Record<string, Effect> {
  return {
    blinded: { affects: [worse(['attack']), EASY_TARGET], vision: { blind: true } },
    frightened: {
      affects: [worse(['attack', 'check', 'init'], { note: 'while the source is in sight' })],
    },
    grappled: { obvious: true },
    incapacitated: { affects: [SLOW_START] },
    invisible: {
      affects: [better(['attack', 'init']), HARD_TARGET],
      vision: { invisible: true },
    },
    paralyzed: { affects: [...HELPLESS, SLOW_START], obvious: true },
    petrified: { affects: [...HELPLESS, SLOW_START], resistances: everyType, obvious: true },
    poisoned: { affects: [worse(['attack', 'check', 'init'])] },
    prone: { affects: LYING, obvious: true },
    restrained: {
      affects: [worse(['attack', 'dexSave']), EASY_TARGET],
      obvious: true,
    },
    stunned: { affects: [...HELPLESS, SLOW_START], obvious: true },
    unconscious: {
      affects: [...HELPLESS, SLOW_START, worse(['attack'], { on: 'against', when: 'ranged' })],
      vision: { blind: true },
      obvious: true,
    },
  }
}

export function conditions(facts: Facts): Entry[] {
  const told = effects(facts.damageTypes.map((of) => of.name))
  return facts.conditions.map((of) => ({
    key: keyOf(of.key),
    name: of.name,
    description: `${of.effects.join('. ')}.${BY_HAND[of.key] ?? ''}`,
    resistances: [],
    ...told[of.key],
  }))
}

/** The choices of the sheet's Resistance fields. */
export function damageTypes(facts: Facts): Entry[] {
  return [
    { key: 'none', name: 'None' },
    ...facts.damageTypes.map((of) => ({
      key: of.key,
      name: capital(of.name),
      resistances: [of.name],
    })),
  ]
}
