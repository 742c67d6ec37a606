// How long one sheet takes: a level-20 wizard with 60 spells, in the largest pack that is installed.

import { sanitizeCharacter } from '../engine/character/clean.ts'
import { catalogOf } from '../engine/character/pack-index.ts'
import { resolveCharacter } from '../engine/character/resolve.ts'
import { sheetOf } from '../engine/character/sheet-cache.ts'
import { loadPackFile } from '../engine/pack/load.ts'
import { medianTime, report } from '../tools/measure.ts'

const SPELLS = 60

const pack = loadPackFile('systems/srd-5-2.system.json')
const character = sanitizeCharacter(pack, {
  name: 'Isa',
  fields: { level: 20, class: 'wizard' },
  attributes: { int: 20, con: 14 },
  lists: {
    spells: catalogOf(pack, 'spells')
      .filter((_, index) => index % 5 === 0)
      .slice(0, SPELLS)
      .map(({ key }) => ({ ref: key })),
  },
})
const rows = resolveCharacter(pack, character).lists.find(({ key }) => key === 'spells')?.rows ?? []
if (rows.length !== SPELLS) throw new Error(`the sheet has ${rows.length} spells, not ${SPELLS}`)

const work = { runs: 300, warmUp: 100 }
report(
  `resolve a level-20 wizard with ${SPELLS} spells`,
  medianTime(() => resolveCharacter(pack, character), work),
  2,
)
report(
  'resolve it and write it out for its player, rolls and all',
  medianTime(() => {
    const { scope: _, ...sheet } = resolveCharacter(pack, character)
    return JSON.stringify(sheet)
  }, work),
)
report(
  'the same stored character again',
  medianTime(() => sheetOf(pack, character), work),
  0.01,
)
report(
  'clean it after a change',
  medianTime(() => sanitizeCharacter(pack, character), work),
)
