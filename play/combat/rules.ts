// A game system's `combat` block as its author wrote it, turned into rules that can be applied. Nothing
// has checked the block before: what can't be read gives way to its default, and the system still loads.
import { FormulaError, parseFormula } from '../../engine/index.ts'
import { keyed } from '../../engine/records.ts'
import { shown } from '../../engine/terms.ts'
import type { FormulaNode, Pack } from '../../engine/types.ts'
import { clamp, isRecord, list, number, record, text } from '../../ground/input/read.ts'
import { fitting, isColor } from '../../ground/input/shape.ts'
import type { CombatRules } from './types.ts'

const MAX_BANDS = 12
/** Characters of a health word, and of the reaction's name. */
const MAX_WORD = 24
const MAX_CRIT_MULTIPLIER = 4
const PLAIN_COLOR = '#958daa'

export function compileCombat(pack: Pick<Pack, 'id' | 'combat'>): CombatRules | null {
  const { id, combat } = pack
  if (!isRecord(combat)) return null
  const formula = (value: unknown, fallback: string) => readFormula(id, value, fallback)

  return {
    attackHits: formula(combat.attackHits, 'total >= targetAC'),
    attackCrits: formula(combat.attackCrits, '0'),
    critDiceMultiplier: clamp(number(combat.critDiceMultiplier) || 1, 1, MAX_CRIT_MULTIPLIER),
    saveSucceeds: formula(combat.saveSucceeds, 'total >= dc'),
    reaction: readReaction(combat.reaction),
    reach: isGiven(combat.reach) && combat.reach !== '' ? formula(combat.reach, '5') : null,
    health: Array.isArray(combat.health)
      ? combat.health
          .slice(0, MAX_BANDS)
          .filter(isRecord)
          .map((band) => ({
            when: formula(band.when, '1'),
            name: text(band.name, MAX_WORD),
            color: fitting(band.color, isColor) ?? PLAIN_COLOR,
          }))
      : null,
    damageOnSave: formula(combat.damageOnSave, '0'),
    resisted: formula(combat.resisted, 'damage'),
    vulnerable: formula(combat.vulnerable, 'damage'),
    bloodied: formula(combat.bloodied, '0'),
    armorClass: text(combat.armorClass) || 'ac',
    initiative: text(combat.initiative) || 'init',
    hitPoints: text(combat.hitPoints) || 'hp',
    saves: readSaves(combat.saves),
    initiativeDie: text(combat.initiativeDie) || '1d20',
    saveDie: text(combat.saveDie) || '1d20',
    conditions: text(combat.conditions) || null,
    effects: text(combat.effects) || null,
    resistanceSources: readResistances(combat.resistances),
  }
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null
}

function readFormula(packId: string, value: unknown, fallback: string): FormulaNode {
  if (!isGiven(value)) return parseFormula(fallback)
  const written = shown(value)
  try {
    return parseFormula(written)
  } catch (fault) {
    if (!(fault instanceof FormulaError)) throw fault
    console.warn(`  ${packId}: combat formula "${written}" doesn't read: ${fault.message}`)
    return parseFormula(fallback)
  }
}

function readReaction(value: unknown): CombatRules['reaction'] {
  if (!isRecord(value)) return null
  return {
    name: text(value.name, MAX_WORD) || 'Reaction',
    per: value.per === 'round' ? 'round' : 'turn',
  }
}

function readSaves(value: unknown): Record<string, string> {
  const saves = keyed<string>()
  for (const [name, key] of Object.entries(record(value))) saves[name] = text(key)
  return saves
}

function readResistances(value: unknown): CombatRules['resistanceSources'] {
  const { fields, tags } = record(value)
  return {
    fields: list(fields)
      .filter(isRecord)
      .map((from) => ({ field: text(from.field), prop: text(from.prop) })),
    tags: list(tags)
      .filter(isRecord)
      .map((from) => ({ list: text(from.list), tag: text(from.tag) })),
  }
}
