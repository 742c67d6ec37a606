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
import { MAX_OWN_CHOICE, type Refusal, refuse } from '../../protocol/index.ts'
import { withValues } from './change-character.ts'

interface Chosen {
  character: Character
  /** For the table's log. */
  said: string
}

/**
 * The character with all its picks, or why one of them won't do. Each is judged by what the ones before it made
 * of the character: one level may offer two choices from the same list.
 */
export function readChoices(
  pack: Pack,
  character: Character,
  level: number,
  choices: LevelChoice[],
  picks: Untrusted,
): { character: Character; said: string[] } | Refusal {
  let grown = character
  const said: string[] = []
  for (const choice of choices) {
    const rule = pack.leveling?.choices.find(({ key }) => key === choice.key)
    const pick = Object.hasOwn(picks, choice.key) ? picks[choice.key] : null
    if (!rule || !isRecord(pick)) {
      if (choice.optional) continue
      return refuse(`Choose ${character.name}'s ${choice.name.toLowerCase()} first.`)
    }
    const read =
      choice.kind === 'field'
        ? readField(pack, grown, choice, rule, pick)
        : readFeat(pack, grown, level, choice, rule, pick)
    if ('error' in read) return read
    grown = read.character
    said.push(read.said)
  }
  return { character: grown, said }
}

function entryOf(pack: Pack, choice: LevelChoice, pick: Untrusted): CatalogEntry | undefined {
  const ref = text(pick.ref)
  return choice.options.includes(ref) ? catalogEntry(pack, choice.catalog, ref) : undefined
}

function readField(
  pack: Pack,
  character: Character,
  choice: LevelChoice,
  rule: LevelChoiceRule,
  pick: Untrusted,
): Chosen | Refusal {
  const entry = entryOf(pack, choice, pick)
  const name = entry
    ? text(entry.name) || entry.key
    : choice.custom
      ? trimmed(pick.name, MAX_OWN_CHOICE)
      : ''
  if (!name || rule.field === null) {
    const typed = choice.custom ? ' or type your own' : ''
    return refuse(`Pick a ${choice.name.toLowerCase()} from the list${typed}.`)
  }
  // A choice field holds the entry's key: its name would be dropped when the character is cleaned.
  const isChoice = pack.fields.some(({ key, type }) => key === rule.field && type === 'choice')
  const value = isChoice && entry ? entry.key : name
  const fields = withValues(character.fields, { [rule.field]: value })
  return { character: { ...character, fields }, said: `${choice.name}: ${name}` }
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
  const feat = text(entry.name) || entry.key
  const rows = rule.list === null ? [] : (character.lists[rule.list] ?? [])
  if (entry.repeatable !== true && rows.some(({ ref }) => ref === entry.key)) {
    return refuse(`${feat} can be taken only once.`)
  }
  const increases = readIncreases(pack, character, entry, pick)
  if ('error' in increases) return increases
  const raised = increases.of.map(({ name, by }) => `${name} +${by}`)
  const scores = Object.fromEntries(
    increases.of.map(({ key, by }) => [key, (character.attributes[key] ?? 0) + by]),
  )
  const row: StoredRow = { ref: entry.key }
  if (rule.sourceColumn) row[rule.sourceColumn] = `Level ${level}`
  return {
    character: {
      ...character,
      attributes: withValues(character.attributes, scores),
      lists:
        rule.list === null
          ? character.lists
          : withValues(character.lists, { [rule.list]: [...rows, row] }),
    },
    said: `${choice.name}: ${feat}${raised.length > 0 ? ` (${raised.join(', ')})` : ''}`,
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
