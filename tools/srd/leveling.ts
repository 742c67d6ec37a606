// Level Up, with what each new level asks, and what a rest does.
import { byClass, column } from './by-level.ts'
import { sharedFeatLevels } from './classes.ts'
import type { Entry } from './entry.ts'
import type { Facts } from './facts.ts'
import { EPIC_BOONS, FIGHTING_STYLES, INVOCATION, METAMAGIC, ORDINARY_FEATS } from './feats.ts'
import { growing } from './pools.ts'
import { keyOf } from './words.ts'

const SOURCE = { list: 'feats', sourceColumn: 'source' }

/** An option is asked for while fewer are on the sheet than the new level allows. */
function option(name: string, at: string, kind: string): Entry {
  return {
    key: keyOf(name),
    kind: 'feat',
    name,
    list: 'options',
    at,
    filter: { group: kind },
    levelProp: 'minLevel',
    optional: true,
  }
}

/** Whoever has the Fighting Style feature may take another style for any feat. */
function feats(key: string, name: string, at: string, groups: readonly string[]): Entry[] {
  const shared = { kind: 'feat', name, ...SOURCE }
  return [
    {
      key,
      ...shared,
      at: `(${at}) && class.styleLevel`,
      filter: { group: [...groups, FIGHTING_STYLES] },
    },
    {
      key: `${key}NoStyle`,
      ...shared,
      at: `(${at}) && !class.styleLevel`,
      filter: { group: groups },
    },
  ]
}

function choices(facts: Facts): Entry[] {
  const shared = sharedFeatLevels(facts.classes).map((level) => `level == ${level}`)
  const featAt = [...shared, 'level == class.featToo', 'level == class.featLast'].join(' || ')
  const invocations = byClass(facts.classes, (of) => column(of, 'eldritchInvocations'))
  const metamagic = 'class.sorcerer ? (level >= 17 ? 6 : level >= 10 ? 4 : level >= 2 ? 2 : 0) : 0'
  return [
    {
      key: 'subclass',
      kind: 'field',
      name: 'Subclass',
      field: 'subclass',
      catalog: 'subclasses',
      match: { class: 'class' },
      at: 'level >= 3',
      onlyIfEmpty: true,
      custom: true,
    },
    ...feats('feat', 'Feat', featAt, ORDINARY_FEATS),
    ...feats('boon', 'Epic Boon', 'level == 19', [EPIC_BOONS, ...ORDINARY_FEATS]),
    {
      key: 'style',
      kind: 'feat',
      name: 'Fighting Style',
      ...SOURCE,
      at: 'class.styleLevel && level >= class.styleLevel && !(feats.archery || feats.defense || feats.twoWeapons || feats.greatWeapons)',
      filter: { group: FIGHTING_STYLES },
      optional: true,
    },
    {
      key: 'secondStyle',
      kind: 'feat',
      name: 'Second Fighting Style (Champion)',
      ...SOURCE,
      at: 'class.fighter && level == 7',
      filter: { group: FIGHTING_STYLES },
      optional: true,
    },
    option('Invocation', `options.invocations < (${invocations})`, INVOCATION),
    option('Another invocation', `options.invocations + 1 < (${invocations})`, INVOCATION),
    option('Metamagic', `options.metamagic < (${metamagic})`, METAMAGIC),
    option('More Metamagic', `options.metamagic + 1 < (${metamagic})`, METAMAGIC),
  ]
}

export function leveling(facts: Facts): Record<string, unknown> {
  return {
    field: 'level',
    max: 20,
    hitDie: 'class.hitDie',
    average: 'hitDie / 2 + 1',
    perLevel: 'conMod + hpPerLevel',
    minimumPerLevel: 1,
    list: 'levels',
    levelColumn: 'gained',
    rollColumn: 'rolled',
    methodColumn: 'method',
    methodValues: { roll: 'Rolled', average: 'Average' },
    grow: growing(facts),
    choices: choices(facts),
  }
}

export function rests(): Record<string, unknown> {
  return {
    hitDice: { resource: 'hitDice', heals: 'hp', die: 'class.hitDie', bonus: 'conMod', minimum: 1 },
  }
}
