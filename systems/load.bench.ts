// How long the server stands still while it reads a pack: at every save in the editor, every check.

import { loadPack } from '../engine/pack/load.ts'
import { medianTime, report } from '../tools/measure.ts'

const SPELLS = 2000
const FEATURES = 500
const DESCRIPTION =
  'A bright streak flashes from your pointing finger to a point you choose within range, then ' +
  'blossoms with a low roar. Each creature there makes a saving throw.\nIt takes half on a success.'

const named = (key: string, more: object) => ({ key, name: `The ${key}`, ...more })
const times = (count: number, make: (index: number) => object) =>
  Array.from({ length: count }, (_, index) => make(index))

/** Shaped like a large game's pack: most of it is catalogs, and their entries are mostly text. */
const pack = {
  id: 'large-game',
  name: 'Large Game',
  version: '1.0.0',
  attributes: times(6, (i) => named(`ability${i}`, { min: 1, max: 30, default: 10 })),
  fields: [
    named('level', { type: 'number', min: 1, max: 20, default: 1 }),
    named('gift', { type: 'choice', catalog: 'features', default: 'feature0' }),
  ],
  derived: times(60, (i) =>
    named(`derived${i}`, {
      formula: `floor((ability${i % 6} - 10) / 2) + gift.rank + level * ${i}`,
    }),
  ),
  skills: times(20, (i) => named(`skill${i}`, { attribute: `ability${i % 6}` })),
  skillMod: 'attributeMod + (proficient ? level : 0)',
  lists: [
    named('spells', {
      catalog: 'spells',
      columns: [
        { key: 'name', name: 'Name' },
        { key: 'circle', name: 'Circle', type: 'number' },
        { key: 'school', name: 'School', type: 'select', options: ['Fire', 'Water', 'Air'] },
        { key: 'range', name: 'Range', type: 'number' },
        { key: 'spoken', name: 'Spoken', type: 'boolean' },
        { key: 'damage', name: 'Damage', type: 'dice' },
        { key: 'description', name: 'Description', long: true },
      ],
      rolls: [{ key: 'damage', name: 'Damage', formula: '{damage} + ability0 + circle' }],
    }),
  ],
  catalogs: {
    spells: times(SPELLS, (i) =>
      named(`spell${i}`, {
        group: `Circle ${i % 10}`,
        circle: i % 10,
        school: ['Fire', 'Water', 'Air'][i % 3],
        range: 60,
        spoken: i % 2 === 0,
        damage: '2d6',
        description: `${DESCRIPTION} ${i}`,
      }),
    ),
    features: times(FEATURES, (i) =>
      named(`feature${i}`, { rank: i % 5, description: DESCRIPTION }),
    ),
  },
  sheet: { tabs: [{ key: 'main', sections: [{ list: 'spells' }] }] },
}

const text = JSON.stringify(pack, null, 2)
const { ok, problems } = loadPack(text)
if (!ok || problems.length > 0) throw new Error(JSON.stringify(problems.slice(0, 5)))
const megabytes = text.length / 1e6
report(
  `load a pack of ${megabytes.toFixed(2)} MB`,
  medianTime(() => loadPack(text)),
  50,
)
