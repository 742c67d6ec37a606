// What the next level would bring: the hit points on offer and the choices that come due.
import { keyed, own } from '../records.ts'
import type {
  CatalogEntry,
  LevelChoice,
  LevelChoiceRule,
  Leveling,
  LevelOffer,
  Pack,
  Scope,
} from '../types.ts'
import { evaluateNumber, isTrueFor } from './formula-value.ts'
import { numberOr, roundDown } from './numbers.ts'
import { catalogOf } from './pack-index.ts'
import { recordOrNone, type Stored } from './stored.ts'
import { plainText, textOf } from './text.ts'

/** Null when the pack has no levels, or the character no hit die yet. */
export function levelOffer(pack: Pack, stored: Stored, scope: Scope): LevelOffer | null {
  const { leveling } = pack
  if (!leveling?.hitDie || !leveling.average) return null

  const die = evaluateNumber(leveling.hitDie.ast, scope)
  if (die.error !== null) return null
  const hitDie = roundDown(die.value)
  const withDie = Object.assign(keyed<unknown>(), { hitDie })
  const average = evaluateNumber(leveling.average.ast, scope, withDie)
  const perLevel = leveling.perLevel && evaluateNumber(leveling.perLevel.ast, scope)
  if (average.error !== null || (perLevel && perLevel.error !== null)) return null

  const level = roundDown(numberOr(own(scope, leveling.field), 1))
  return {
    level,
    max: leveling.max,
    hitDie,
    average: roundDown(average.value),
    perLevel: perLevel ? roundDown(perLevel.value) : 0,
    minimum: leveling.minimumPerLevel,
    choices: levelChoices(pack, leveling, stored, scope, level + 1),
  }
}

/** A choice that is due is listed even when nothing is left to choose from. */
function levelChoices(
  pack: Pack,
  leveling: Leveling,
  stored: Stored,
  scope: Scope,
  nextLevel: number,
): LevelChoice[] {
  const atNextLevel = keyed<unknown>()
  atNextLevel[leveling.field] = nextLevel
  return leveling.choices
    .filter((choice) => isTrueFor(choice.at, scope, atNextLevel))
    .filter((choice) => !(choice.onlyIfEmpty && isMade(choice, stored)))
    .map((choice) => {
      const taken = takenEntries(choice, stored)
      return {
        key: choice.key,
        name: choice.name,
        kind: choice.kind,
        catalog: choice.catalog,
        options: catalogOf(pack, choice.catalog)
          .filter((entry) => isOpen(choice, entry, stored, nextLevel, taken))
          .map((entry) => entry.key),
        custom: choice.custom,
        optional: choice.optional,
      }
    })
}

function isMade(choice: LevelChoiceRule, stored: Stored): boolean {
  return choice.field !== null && textOf(own(stored.fields, choice.field)).trim() !== ''
}

function isOpen(
  choice: LevelChoiceRule,
  entry: CatalogEntry,
  stored: Stored,
  nextLevel: number,
  taken: ReadonlySet<unknown>,
): boolean {
  for (const [property, field] of Object.entries(choice.match)) {
    const wanted = own(entry, property) ?? null
    if (wanted !== null && plainText(wanted) !== plainText(own(stored.fields, field))) return false
  }
  if (choice.levelProp !== null && numberOr(own(entry, choice.levelProp), 0) > nextLevel) {
    return false
  }
  for (const [property, allowed] of Object.entries(choice.filter)) {
    const value = own(entry, property)
    if (Array.isArray(allowed) ? !allowed.includes(value) : allowed !== value) return false
  }
  return !taken.has(entry.key) || own(entry, 'repeatable') === true
}

/** The keys of what the character has of this kind already. */
function takenEntries({ kind, list }: LevelChoiceRule, stored: Stored): ReadonlySet<unknown> {
  const rows = kind === 'feat' && list !== null ? own(stored.lists, list) : null
  return new Set(Array.isArray(rows) ? rows.map((row) => own(recordOrNone(row), 'ref')) : [])
}
