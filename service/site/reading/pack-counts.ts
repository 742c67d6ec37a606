import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { loadPackFile } from '../../../engine/index.ts'
import { PROGRAM_FOLDER } from '../../../ground/files/program-folder.ts'
import { list, record } from '../../../ground/input/read.ts'
import { fileFacts } from '../file-facts.ts'

type Catalog = 'spells' | 'gear' | 'weapons' | 'classes' | 'species' | 'feats'
export type Counts = Record<Catalog | 'monsters', number>
export type PackCounts = ({ ok: true } & Counts) | { ok: false }

/** How much the rules that come with the program really hold, so that no page claims more. */
export function packCounts(folder = join(PROGRAM_FOLDER, 'systems')): PackCounts {
  const catalogs = ifReadable(sizesOf, join(folder, 'srd-5-2.system.json'))
  if (!catalogs) return { ok: false }
  const monsters = ifReadable(creaturesIn, join(folder, 'srd-5-2.bestiary.json')) ?? 0
  return { ok: true, monsters, ...catalogs }
}

/** Compiling the rules takes a tenth of a second, in which every table on this server would wait. */
const sizesOf = fileFacts((path): Record<Catalog, number> | null => {
  try {
    const { catalogs } = loadPackFile(path)
    const size = (name: string) => list(catalogs[name]).length
    return {
      spells: size('spells'),
      gear: size('gear'),
      weapons: size('weapons'),
      classes: size('classes'),
      species: size('species'),
      feats: size('feats'),
    }
  } catch {
    return null
  }
})

const creaturesIn = fileFacts((path): number => {
  try {
    return list(record(JSON.parse(readFileSync(path, 'utf8'))).creatures).length
  } catch {
    return 0
  }
})

/** Null also for a file that isn't there. */
function ifReadable<Fact>(read: (path: string) => Fact, path: string): Fact | null {
  try {
    return read(path)
  } catch {
    return null
  }
}
