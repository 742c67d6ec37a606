// Whether a roll is made with advantage, and why. The game system says what each condition, effect and
// situation does to a roll; the page has no say in it.
import { isRecord, list, record, text } from '../../ground/input/read.ts'
import type { Advantage, CombatRules, Facts, Mode } from './types.ts'

export const ADVANTAGE = 'advantage'
export const DISADVANTAGE = 'disadvantage'

/** What a clause notes where there is nothing to roll for. */
const FAILS = 'fails by itself'

type Reason = Advantage['because'][number]

interface Roll {
  kinds: readonly string[]
  /** Unset when the roll says nothing about reach. */
  ranged?: boolean
}

export interface Clause {
  /** "against" for rolls made against the creature that has the entry. */
  on: 'self' | 'against'
  /** Kinds of roll; none means every roll. */
  rolls: string[]
  mode: Mode
  when: 'melee' | 'ranged' | null
  note: string | null
}

/** What a clause can name a sheet's roll by; a save also by its own key. Damage and healing have no kind. */
export function kindsOf(
  target: { kind?: unknown; key?: unknown; list?: unknown; roll?: unknown },
  pack: { lists: readonly { key: string; rolls: readonly { key: string; attack: boolean }[] }[] },
  rules: CombatRules | null,
): string[] {
  const { kind, key } = target
  if (kind === 'skill') return ['check']
  if (kind === 'stat') {
    if (rules && typeof key === 'string') {
      if (Object.values(rules.saves).includes(key)) return ['save', key]
      if (key === rules.initiative) return ['init']
    }
    return ['check']
  }
  if (kind !== 'list') return []
  const rolls = pack.lists.find((one) => one.key === target.list)?.rolls
  return rolls?.find((one) => one.key === target.roll)?.attack ? ['attack'] : []
}

/** What a catalog entry does to rolls. */
export function clausesOf(entry: unknown): Clause[] {
  return list(record(entry).affects)
    .filter(isRecord)
    .flatMap(({ on, rolls, mode, when, note }) =>
      isMode(mode)
        ? {
            on: on === 'against' ? 'against' : 'self',
            rolls: list(rolls).map((kind) => text(kind)),
            mode,
            when: when === 'melee' || when === 'ranged' ? when : null,
            note: text(note) || null,
          }
        : [],
    )
}

interface Effect {
  /** Missing on an effect that was typed by hand, which changes no roll. */
  ref?: string
  /** It counts, but is never named. */
  hidden?: boolean
}

export interface Circumstances {
  roll: Roll
  /** Effects on whoever rolls. */
  self?: readonly Effect[]
  /** Effects on the target. */
  against?: readonly Effect[]
  look(ref: string): unknown
  stacking?: 'cancel' | 'count'
  facts?: Facts
  /** The game system's rules for those facts, as its author wrote them. */
  situations?: unknown
}

export function modeFor({
  roll,
  self = [],
  against = [],
  look,
  stacking = 'cancel',
  facts = {},
  situations,
}: Circumstances): Advantage {
  const seen = roll.kinds.includes('attack') ? facts.seenThrough : undefined
  const fromEffects = (
    effects: readonly Effect[],
    side: Clause['on'],
    from: Reason['from'],
    isSeen = false,
  ): Reason[] =>
    effects.flatMap(({ ref, hidden }) => {
      const entry = ref ? look(ref) : null
      if (!ref || !isRecord(entry)) return []
      // Invisibility favours nobody against somebody who sees through it.
      const isVain = isSeen && record(entry.vision).invisible === true
      const favour = side === 'self' ? ADVANTAGE : DISADVANTAGE
      return clausesOf(entry)
        .filter(({ on, mode }) => on === side && !(isVain && mode === favour))
        .filter((clause) => applies(clause, roll))
        .map(({ mode, note }) => ({
          mode,
          name: text(entry.name) || ref,
          from,
          note,
          ...(hidden && { hidden }),
        }))
    })

  const because = [
    ...fromSituations(situations, facts, roll),
    ...fromEffects(self, 'self', 'you', seen?.attacker),
    ...fromEffects(against, 'against', 'the target', seen?.target),
  ]
  const up = because.filter((reason) => reason.mode === ADVANTAGE).length
  const down = because.length - up
  const mode = decide(up, down, stacking)
  return { mode, because, cancelled: up > 0 && down > 0 && mode === null }
}

/** Why a roll came out as it did, for the table's log; null when there is nothing to say, or nothing that everybody may know. */
export function explain({ mode, because, cancelled }: Advantage): string | null {
  const reasons = (side: Mode) =>
    because
      .filter((reason) => reason.mode === side && !reason.hidden)
      .map(({ from, name }) => (from === 'the target' ? `the target is ${name}` : name))
      .join(', ')
  const up = reasons(ADVANTAGE)
  const down = reasons(DISADVANTAGE)
  if (cancelled) return up && down ? `Normal — ${up} against ${down}` : null
  if (mode === ADVANTAGE && up) return `Advantage — ${up}`
  if (mode === DISADVANTAGE && down) return `Disadvantage — ${down}`
  return null
}

/** Whether the roll fails whatever the dice show, and why, as far as everybody may know. */
export function certainFailure({ because }: Advantage): { why: string | null } | null {
  const reasons = because.filter(({ note }) => note === FAILS)
  if (reasons.length === 0) return null
  const names = reasons.filter(({ hidden }) => !hidden).map(({ name }) => name)
  return { why: names.length > 0 ? `Fails by itself — ${names.join(', ')}` : null }
}

function fromSituations(situations: unknown, facts: Facts, roll: Roll): Reason[] {
  const known = new Map<string, unknown>(Object.entries(facts))
  return Object.entries(record(situations)).flatMap(([fact, rule]) => {
    if (known.get(fact) !== true || !isRecord(rule) || !isMode(rule.mode)) return []
    // Here an empty list means no roll at all.
    if (Array.isArray(rule.rolls) && !rule.rolls.some((kind) => roll.kinds.includes(text(kind)))) {
      return []
    }
    const name = text(rule.name) || fact
    return { mode: rule.mode, name, from: 'the situation', note: text(rule.note) || null }
  })
}

function applies({ rolls, when }: Clause, { kinds, ranged }: Roll): boolean {
  if (rolls.length > 0 && !rolls.some((kind) => kinds.includes(kind))) return false
  return when === null || ranged === (when === 'ranged')
}

function decide(up: number, down: number, stacking: 'cancel' | 'count'): Mode | null {
  if (up === down || (stacking === 'cancel' && up > 0 && down > 0)) return null
  return up > down ? ADVANTAGE : DISADVANTAGE
}

function isMode(value: unknown): value is Mode {
  return value === ADVANTAGE || value === DISADVANTAGE
}
