import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { packCounts } from './pack-counts.ts'
import { rules } from './rules.ts'

test('the page of the rules follows their files, and claims nothing that they don’t hold', () => {
  const folder = mkdtempSync(join(tmpdir(), 'rules-'))
  const [pack, bestiary] = ['srd-5-2.system.json', 'srd-5-2.bestiary.json']
  const put = (name: string, content: object) =>
    writeFileSync(join(folder, name), JSON.stringify(content))
  const counted = () => {
    const figures = rules(packCounts(folder)).html.matchAll(/<b class="count">(\d+)<\/b> (\w+)/g)
    return Object.fromEntries(Array.from(figures, ([, count, word = '']) => [word, Number(count)]))
  }
  expect(counted()).toEqual({})
  expect(rules(packCounts(folder)).html).toContain('<li>classes, each with a subclass')

  const starter = JSON.parse(readFileSync('systems/fantasy-d20.system.json', 'utf8'))
  const { catalogs } = starter
  put(pack, { ...starter, catalogs: { ...catalogs, feats: [{ key: 'brave', name: 'Brave' }] } })
  const before = counted()
  expect(before).toMatchObject({ feats: 1, weapons: catalogs.weapons.length })
  expect(before).not.toHaveProperty('creatures')

  put(bestiary, { creatures: [{}, {}] })
  put(pack, { ...starter, catalogs: { ...catalogs, feats: [] } })
  const { feats: _, ...others } = before
  expect(counted()).toEqual({ ...others, creatures: 2 })

  put(pack, { name: 'Half a game' })
  expect(counted()).toEqual({})
  rmSync(folder, { recursive: true })
})
