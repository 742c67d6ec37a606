// What a new level asks the player to choose. Every pick is checked before any die is rolled.
import { catalogEntry } from '../../engine/character/pack-index.ts'
import type {
  CatalogEntry,
  Character,
  LevelChoice,
  LevelChoiceRule,
  Pack,
  StoredRow,
} from '../../engine/types.ts'
import { isRecord, list, number, text, trimmed, type Untrusted } from '../../ground/input/read.ts'
import { type Refusal, refuse } from '../../protocol/index.ts'
import { withValues } from './change-character.ts'

const MAX_TYPED = 60

export interface Chosen {
  /** For the table's log. */
  said: string
  apply(character: Character): Character
}

/** What the picks come to, in the order they were asked for, or why one of them won't do. */
export function readChoices(
  pack: Pack,
  character: Character,
  level: number,
  choices: LevelChoice[],
  picks: Untrusted,
): Chosen[] | Refusal {
  const chosen: Chosen[] = []
  for (const choice of choices) {
    const rule = pack.leveling?.choices.find(({ key }) => key === choice.key)
    const pick = Object.hasOwn(picks, choice.key) ? picks[choice.key] : null
    if (!rule || !isRecord(pick)) {
      if (choice.optional) continue
      return refuse(`Choose ${character.name}'s ${choice.name.toLowerCase()} first.`)
    }
    const read =
      choice.kind === 'field'
        ? readField(pack, choice, rule, pick)
        : readFeat(pack, character, level, choice, rule, pick)
    if ('error' in read) return read
    chosen.push(read)
  }
  return chosen
}

function entryOf(pack: Pack, choice: LevelChoice, pick: Untrusted): CatalogEntry | undefined {
  const ref = text(pick.ref)
  return choice.options.includes(ref) ? catalogEntry(pack, choice.catalog, ref) : undefined
}

function readField(
  pack: Pack,
  choice: LevelChoice,
  rule: LevelChoiceRule,
  pick: Untrusted,
): Chosen | Refusal {
  const entry = entryOf(pack, choice, pick)
  const name = entry
    ? text(entry.name) || entry.key
    : choice.custom
      ? trimmed(pick.name, MAX_TYPED)
      : ''
  if (!name || rule.field === null) {
    const typed = choice.custom ? ' or type your own' : ''
    return refuse(`Pick a ${choice.name.toLowerCase()} from the list${typed}.`)
  }
  // A choice field holds the entry's key: its name would be dropped when the character is cleaned.
  const isChoice = pack.fields.some(({ key, type }) => key === rule.field && type === 'choice')
  const value = isChoice && entry ? entry.key : name
  const field = rule.field
  return {
    said: `${choice.name}: ${name}`,
    apply: (character) => ({
      ...character,
      fields: withValues(character.fields, { [field]: value }),
    }),
  }
}

function readFeat(
  pack: Pack,
  character: Character,
  level: number,
  choice: LevelChoice,
  rule: LevelChoiceRule,
  pick: Untrusted,
): Chosen | Refusal {
  const entry = entryOf(pack, choice, pick)
  if (!entry) return refuse(`Pick a ${choice.name.toLowerCase()} from the list.`)
  const increases = readIncreases(pack, character, entry, pick)
  if ('error' in increases) return increases
  const raised = increases.of.map(({ name, by }) => `${name} +${by}`)
  const listKey = rule.list
  const row: StoredRow = { ref: entry.key }
  if (rule.sourceColumn) row[rule.sourceColumn] = `Level ${level}`
  return {
    said: `${choice.name}: ${text(entry.name) || entry.key}${raised.length > 0 ? ` (${raised.join(', ')})` : ''}`,
    apply: (before) => ({
      ...before,
      attributes: withValues(
        before.attributes,
        Object.fromEntries(
          increases.of.map(({ key, by }) => [key, (before.attributes[key] ?? 0) + by]),
        ),
      ),
      lists:
        listKey === null
          ? before.lists
          : withValues(before.lists, { [listKey]: [...(before.lists[listKey] ?? []), row] }),
    }),
  }
}

interface Increase {
  key: string
  name: string
  by: number
}

function readIncreases(
  pack: Pack,
  character: Character,
  entry: CatalogEntry,
  pick: Untrusted,
): { of: Increase[] } | Refusal {
  const rule = entry.increase
  if (!isRecord(rule)) return { of: [] }
  const feat = text(entry.name) || entry.key
  const amount = number(rule.amount) ?? 0
  const sent = isRecord(pick.increases) ? Object.entries(pick.increases) : []
  const of: Increase[] = []
  for (const [key, value] of sent) {
    const attribute = pack.attributes.find((each) => each.key === key)
    const allowed = rule.choose === 'any' || list(rule.choose).includes(key)
    if (
      !attribute ||
      !allowed ||
      typeof value !== 'number' ||
      !Number.isInteger(value) ||
      value < 1
    ) {
      return refuse(`${feat} can't raise that.`)
    }
    of.push({ key, name: attribute.name, by: value })
  }
  const sum = of.reduce((total, { by }) => total + by, 0)
  if (rule.split === true ? sum !== amount : of.length !== 1 || sum !== amount) {
    return refuse(
      rule.split === true
        ? `${feat}: +${amount} to one score, or +1 to ${amount} different scores.`
        : `${feat}: choose one score to raise by ${amount}.`,
    )
  }
  for (const { key, name, by } of of) {
    const own = pack.attributes.find((each) => each.key === key)?.max ?? Number.POSITIVE_INFINITY
    const limit = Math.min(number(rule.max) ?? own, own)
    if ((character.attributes[key] ?? 0) + by > limit) {
      return refuse(`${name} can't go above ${limit} with ${feat}.`)
    }
  }
  return { of }
}
