import { expect, test } from 'vitest'
import type { SeatSheet } from '../../../../protocol/index.ts'
import { answered, STORED } from '../../character/fixtures/stored.ts'
import type { PackFile } from '../pack-file.ts'
import { statTiles } from './stat-tiles.ts'

const pack: PackFile = {
  id: 'small',
  name: 'Small',
  experience: { field: 'xp' },
  derived: [
    { key: 'progress', name: 'Experience', formula: 'xp', outOf: 'next', display: 'bar' },
    { key: 'next', name: 'Next level' },
    { key: 'load', name: 'Carried', formula: 'gear.weight', outOf: 'strength' },
    { key: 'strength', name: 'Strength' },
  ],
}

test.each([
  [{ progress: 299, next: 300 }, 1, { over: null, waits: null }],
  [{ progress: 300, next: 300 }, 1, { over: null, waits: 2 }],
  [{ progress: 950, next: 300 }, 1, { over: null, waits: 2 }],
  // The highest level there is.
  [{ progress: 950, next: 300 }, 5, { over: null, waits: null }],
  [{ load: 30, strength: 30 }, 1, { over: null, waits: null }],
  [{ load: 31, strength: 30 }, 1, { over: 'Strength', waits: null }],
])('%j at level %i', (values, level, tile) => {
  const leveling = { level, max: 5, hitDie: 8, average: 5, perLevel: 0, minimum: 1, choices: [] }
  const sheet: SeatSheet = { ...answered(STORED).sheet, leveling, values }
  const section = { type: 'statRow', stats: ['progress', 'load'] }
  expect(statTiles(pack, sheet, section)).toMatchObject([tile])
})
