// The whole game system, put together from its parts.
import { activeMagic } from './active-magic.ts'
import { backgrounds, backgroundTraits } from './backgrounds.ts'
import { builder } from './builder.ts'
import { classes } from './classes.ts'
import { combat } from './combat.ts'
import { conditions, damageTypes } from './conditions.ts'
import { derived, TIRED } from './derived.ts'
import { effects } from './effects.ts'
import type { Entry } from './entry.ts'
import type { Facts } from './facts.ts'
import { classOptions, feats } from './feats.ts'
import { features, subclasses } from './features.ts'
import { attributes, COINS, fields } from './fields.ts'
import { ordinaryGear } from './gear.ts'
import { sheet } from './layout.ts'
import { leveling, rests } from './leveling.ts'
import { gearList } from './lists/gear-list.ts'
import {
  activeMagicList,
  featList,
  languageList,
  levelList,
  optionList,
  powerList,
  toolList,
} from './lists/small-lists.ts'
import { spellList } from './lists/spell-list.ts'
import { weaponList } from './lists/weapon-list.ts'
import { magicItems } from './magic-items.ts'
import { resources } from './pools.ts'
import { powers, withDice } from './powers.ts'
import { riders } from './riders.ts'
import { actions, rules } from './rules.ts'
import { lineages, species, speciesAndLineageTraits } from './species.ts'
import { spells } from './spells.ts'
import { languages, tools } from './training.ts'
import { typeset } from './typeset.ts'
import { weaponTags } from './weapon-tags.ts'
import { weapons } from './weapons.ts'
import { keyOf } from './words.ts'

export const PACK_ID = 'srd-5-2'

/** The licence asks for the first sentences word for word, and for saying that the material was changed. */
export const ATTRIBUTION =
  'This work includes material from the System Reference Document 5.2.1 (“SRD 5.2.1”) by Wizards of the Coast LLC, available at https://www.dndbeyond.com/srd. The SRD 5.2.1 is licensed under the Creative Commons Attribution 4.0 International License, available at https://creativecommons.org/licenses/by/4.0/legalcode. The material was restructured and summarised.'

function skills(facts: Facts): Entry[] {
  return facts.skills.map((of) => ({
    key: keyOf(of.key),
    name: of.name,
    attribute: of.ability,
    description: of.summary,
  }))
}

function catalogs(facts: Facts): Record<string, Entry[]> {
  return {
    classes: classes(facts),
    subclasses: subclasses(facts),
    species: species(facts),
    lineages: lineages(facts),
    backgrounds: backgrounds(facts),
    features: withDice(features(facts)),
    traits: withDice([...speciesAndLineageTraits(facts), ...backgroundTraits(facts)]),
    feats: feats(facts),
    classOptions: classOptions(facts),
    spells: spells(facts),
    weapons: weapons(facts),
    weaponTags: weaponTags(facts),
    gear: [...ordinaryGear(facts), ...magicItems(facts)],
    languages: languages(facts),
    tools: tools(facts),
    powers: powers(),
    activeMagic: activeMagic(facts),
    damageTypes: damageTypes(facts),
    conditions: conditions(facts),
    effects: effects(),
    actions: actions(),
    rules: rules(),
  }
}

function featureSets(): Entry[] {
  const carry = ['actionType', 'resource']
  const upTo = { field: 'level', prop: 'level' }
  return [
    {
      key: 'class',
      name: 'Class features',
      catalog: 'features',
      match: { class: 'class', subclass: 'subclass' },
      upTo,
      carry,
    },
    {
      key: 'origin',
      name: 'Species and background',
      catalog: 'traits',
      match: { species: 'species', lineage: 'lineage', background: 'background' },
      upTo,
      carry,
    },
    { key: 'actions', name: 'Actions', catalog: 'actions', carry },
    { key: 'rules', name: 'Rules', catalog: 'rules' },
  ]
}

export function pack(facts: Facts): Record<string, unknown> {
  const named = typeset(catalogs(facts))
  const costs = [...(named.features ?? []), ...(named.traits ?? [])].map((of) =>
    String(of.actionType),
  )
  return {
    id: PACK_ID,
    name: 'SRD 5.2',
    version: '1.0.0',
    license: 'CC-BY-4.0',
    attribution: ATTRIBUTION,
    description:
      'Fifth-edition fantasy by the 2024 rules: twelve classes to level 20, every spell of the reference document and a full bestiary.',
    dice: { default: '1d20' },
    attributes: attributes(),
    fields: fields(),
    derived: derived(facts),
    resources: resources(facts),
    skills: skills(facts),
    skillMod: `attributeMod + (proficient ? prof : halfProf) + (rank ? prof : 0) + gear.checks - ${TIRED}`,
    skillFormat: 'modifier',
    skillLevels: [
      { name: 'Not proficient' },
      { name: 'Proficient', proficient: true },
      { name: 'Expertise', proficient: true, rank: 1 },
    ],
    rollTemplates: [
      { key: 'skill', name: 'Skill check', formula: '1d20 + {attributeMod}', appliesTo: 'skills' },
      {
        key: 'ability',
        name: 'Ability check',
        formula: `1d20 + {attributeMod} + gear.checks - ${TIRED}`,
        appliesTo: 'attributes',
      },
      { key: 'bonus', name: 'Roll', formula: '1d20 + {value}' },
      { key: 'flat', name: 'Roll', formula: `1d20 - ${TIRED}` },
    ],
    rollModes: [
      { key: 'normal', name: 'Normal', swap: {} },
      { key: 'advantage', name: 'Advantage', swap: { '1d20': '2d20kh1' } },
      { key: 'disadvantage', name: 'Disadvantage', swap: { '1d20': '2d20kl1' } },
    ],
    lists: [
      weaponList(),
      spellList(),
      gearList(),
      featList(),
      optionList(),
      powerList(),
      activeMagicList(),
      languageList(),
      toolList(),
      levelList(),
    ],
    riders: riders(),
    featureSets: featureSets(),
    leveling: leveling(facts),
    rests: rests(),
    combat: combat(),
    currency: { name: 'Coins', denominations: COINS },
    experience: { field: 'xp' },
    party: {
      subtitle: ['class', 'level', 'lineage'],
      resources: ['hp'],
      stats: [
        { stat: 'ac' },
        { stat: 'passivePerception' },
        { stat: 'spellDc', showIf: 'spellDc' },
      ],
    },
    builder: builder(),
    sheet: sheet([...new Set(costs)]),
    catalogs: named,
  }
}
