// The character sheet, tab by tab: what a turn needs first, then what is looked up, then what is written down.
import { ALWAYS_ON } from './feature-line.ts'
import { ONCE } from './features.ts'
import { MARTIAL_TOO, saveField } from './fields.ts'
import { CONSUMABLE } from './gear.ts'
import { READY } from './lists/spell-list.ts'
import { INITIATE_SPELLS, SLOT_LEVELS, slotKey } from './pools.ts'
import { ABILITIES } from './words.ts'

type Section = Record<string, unknown>

/** Shows a list only once it has rows; `values` are all that its column can hold. */
function oncePresent(column: string, values: readonly unknown[]): Section {
  return { only: { [column]: values } }
}

/** Features that somebody decides to use, with what they cost. */
function used(types: readonly string[]): Section {
  return {
    only: { actionType: types.filter((type) => type !== ALWAYS_ON && type !== ONCE) },
    flat: true,
    showCost: true,
  }
}

function play(actionTypes: readonly string[]): Section[] {
  return [
    { type: 'resourceBar', resources: ['hp', 'tempHp', 'inspiration'] },
    {
      type: 'resourceBar',
      name: 'Death saves',
      resources: ['deathSuccesses', 'deathFailures'],
      hideEmpty: true,
    },
    {
      type: 'statRow',
      stats: ['deathSave'],
      rollable: ['deathSave'],
      rollWith: 'flat',
      hideZero: ['deathSave'],
    },
    {
      type: 'statRow',
      stats: ['ac', 'init', 'speed', 'spellDc', 'spellAttack'],
      rollable: ['init'],
      rollWith: 'bonus',
      hideZero: ['spellDc', 'spellAttack'],
    },
    {
      type: 'statRow',
      stats: ABILITIES.map((key) => `${key}Save`),
      rollable: ABILITIES.map((key) => `${key}Save`),
      rollWith: 'bonus',
    },
    { type: 'riders', name: 'With your next hit' },
    { type: 'list', list: 'weapons' },
    {
      type: 'list',
      list: 'gear',
      name: 'Consumables',
      only: { kind: [CONSUMABLE] },
      toggles: false,
      grouped: false,
      adding: false,
    },
    {
      type: 'resourceBar',
      name: 'Spell slots',
      resources: [...SLOT_LEVELS.map(slotKey), 'pactSlots', INITIATE_SPELLS],
      hideEmpty: true,
    },
    {
      type: 'list',
      list: 'spells',
      name: 'Spells at hand',
      only: { state: READY },
      toggles: false,
    },
    { type: 'list', list: 'magic', ...oncePresent('on', [true, false]) },
    {
      type: 'list',
      list: 'powers',
      name: 'Features that roll',
      ...oncePresent('halfOnSave', [true, false]),
    },
    { type: 'features', set: 'class', name: 'What your class can do', ...used(actionTypes) },
    { type: 'features', set: 'origin', name: 'What your species can do', ...used(actionTypes) },
  ]
}

function checks(): Section[] {
  return [
    { type: 'attributeBlock', attributes: ABILITIES, rollWith: 'ability' },
    {
      type: 'statRow',
      stats: ['prof', 'passivePerception', 'passiveInsight', 'passiveInvestigation', 'darkvision'],
      hideZero: ['darkvision'],
    },
    { type: 'skillList', rollWith: 'skill' },
    { type: 'list', list: 'tools', name: 'Tools you are good with' },
  ]
}

function magic(): Section[] {
  return [
    { type: 'statRow', stats: ['prepared', 'cantrips', 'invocations'] },
    { type: 'list', list: 'spells', name: 'Spells you know' },
    {
      type: 'list',
      list: 'options',
      name: 'Metamagic and invocations',
      ...oncePresent('kind', ['Metamagic', 'Invocation']),
    },
    { type: 'browse', list: 'spells', name: 'Every spell' },
    { type: 'browse', list: 'magic', name: 'Active magic' },
    { type: 'browse', list: 'options', name: 'Metamagic and invocations' },
  ]
}

function belongings(): Section[] {
  return [
    { type: 'currency', name: 'Coins' },
    { type: 'statRow', stats: ['carried', 'attuned'] },
    { type: 'list', list: 'gear', name: 'Inventory' },
  ]
}

const CLASS_NUMBERS = [
  'rageDamage',
  'sneakDice',
  'inspirationDie',
  'martialDie',
  'masteries',
  'classDc',
]

function growth(): Section[] {
  return [
    { type: 'statRow', stats: CLASS_NUMBERS, hideZero: CLASS_NUMBERS },
    { type: 'features', set: 'class', name: 'From your class', only: { actionType: [ALWAYS_ON] } },
    {
      type: 'features',
      set: 'origin',
      name: 'From your species and background',
      only: { actionType: [ALWAYS_ON] },
      flat: true,
    },
    { type: 'list', list: 'feats' },
    { type: 'browse', list: 'powers', name: 'Features that roll dice' },
  ]
}

function person(): Section[] {
  return [
    {
      type: 'identity',
      fields: ['class', 'subclass', 'level', 'species', 'lineage', 'background', 'alignment', 'xp'],
    },
    { type: 'statRow', stats: ['xpNow'] },
    { type: 'resourceBar', resources: ['hitDice', 'exhaustion'] },
    { type: 'list', list: 'languages' },
    { type: 'notes', fields: ['notes', 'story'] },
    {
      type: 'choiceDetail',
      field: 'class',
      name: 'Your training',
      props: [
        { prop: 'learns', label: 'Skills' },
        { prop: 'weapons', label: 'Weapons' },
        { prop: 'armor', label: 'Armor' },
        { prop: 'tools', label: 'Tools' },
        { prop: 'saves', label: 'Saves' },
        { prop: 'equipment', label: 'Starts with' },
      ],
    },
    {
      type: 'choiceDetail',
      field: 'background',
      name: 'Your background',
      props: [
        { prop: 'scores', label: 'Raises' },
        { prop: 'trained', label: 'Skills' },
        { prop: 'tool', label: 'Tool' },
        { prop: 'equipment', label: 'Starts with' },
      ],
    },
    { type: 'identity', fields: ['resistance', 'otherResistance'] },
    { type: 'fieldGroup', name: 'Good at more saves', fields: ABILITIES.map(saveField) },
    { type: 'fieldGroup', name: 'Also trained with', fields: [MARTIAL_TOO] },
    {
      type: 'list',
      list: 'levels',
      adding: false,
      ...oncePresent('method', ['Rolled', 'Average']),
    },
  ]
}

function rules(): Section[] {
  return [
    { type: 'features', set: 'actions', name: 'On your turn', flat: true, showCost: true },
    { type: 'features', set: 'rules', name: 'Looked up most', flat: true },
  ]
}

export function sheet(actionTypes: readonly string[]): Record<string, unknown> {
  return {
    tabs: [
      { key: 'play', name: 'Play', sections: play(actionTypes) },
      { key: 'checks', name: 'Checks', sections: checks() },
      { key: 'magic', name: 'Magic', sections: magic() },
      { key: 'gear', name: 'Gear', sections: belongings() },
      { key: 'growth', name: 'Features', sections: growth() },
      { key: 'person', name: 'Character', sections: person() },
      { key: 'rules', name: 'Rules', sections: rules() },
    ],
  }
}
