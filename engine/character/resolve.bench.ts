// How long one sheet takes: a level-20 caster with 60 spells, in a pack of the size people play with.
import { medianTime, report } from '../../tools/measure.ts'
import { emberCoast, rawBlock, rawCatalogs } from '../fixtures/ember-coast.ts'
import { sanitizeCharacter } from './clean.ts'
import { resolveCharacter } from './resolve.ts'
import { sheetOf } from './sheet-cache.ts'

const many = <T>(count: number, make: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => make(index))

const catalogs = rawCatalogs()
const pack = emberCoast({
  derived: [
    ...rawBlock('derived'),
    ...many(80, (index) => ({
      key: `extra${index}`,
      name: `Extra ${index}`,
      formula: `floor((wit - 10) / 2) + (blessed ? prof : 0) + ${index}`,
    })),
  ],
  catalogs: {
    ...catalogs,
    magic: many(340, (index) => ({
      key: `spell${index}`,
      name: `Spell ${index}`,
      circle: index % 10,
      damage: `${1 + (index % 9)}d${[4, 6, 8, 10][index % 4]}`,
      higher: '1d6',
      damageType: 'Cold',
      save: index % 2 ? 'Agility' : '—',
      details: 'What the spell does, told at some length. '.repeat(20),
    })),
    callingFeatures: many(400, (index) => ({
      key: `feature${index}`,
      name: `Feature ${index}`,
      calling: ['warden', 'prowler', 'sage'][index % 3],
      level: 1 + (index % 20),
    })),
  },
})

const character = sanitizeCharacter(pack, {
  name: 'Isa',
  fields: { level: 20, calling: 'sage', castWith: 'wit' },
  attributes: { wit: 20 },
  lists: {
    spells: many(60, (index) => ({ ref: `spell${index * 5}`, prepared: index % 3 > 0 })),
  },
})
const rolls = resolveCharacter(pack, character).lists.flatMap(({ rows }) =>
  rows.flatMap((row) => row.rolls.filter(({ notation }) => notation)),
)
console.log(`  (60 rows with ${rolls.length} notations)`)

const work = { runs: 300, warmUp: 100 }
report(
  'resolve a level-20 caster with 60 spells',
  medianTime(() => resolveCharacter(pack, character), work),
  2,
)
report(
  'the same stored character again',
  medianTime(() => sheetOf(pack, character), work),
  0.01,
)
report(
  'clean it after a change',
  medianTime(() => sanitizeCharacter(pack, character), work),
  5,
)
