// An unpacked update may carry only plain file names, so a library called @scope/name lies there in a folder
// of another name. Where there is such a folder, look-ups of the library find it; elsewhere nothing changes.
import { readdirSync, readFileSync } from 'node:fs'
import Module, { register } from 'node:module'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { isRecord } from '../../ground/input/read.ts'

export const PREFIX = '__scoped__'

/** From a library's published name to the folder that holds it. */
export function aliases(librariesFolder: string): Record<string, string> {
  let entries: string[]
  try {
    entries = readdirSync(librariesFolder).filter((name) => name.startsWith(PREFIX))
  } catch {
    return {}
  }
  const found: Record<string, string> = {}
  for (const entry of entries) {
    const folder = join(librariesFolder, entry)
    try {
      const manifest: unknown = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
      const name = isRecord(manifest) ? manifest.name : undefined
      if (typeof name === 'string' && name.startsWith('@')) found[name] = folder
    } catch {
      // A folder without a manifest names no library.
    }
  }
  return found
}

/** Must run before any library is imported: the imports of a module are found before its first line runs. */
export function aliasUpdateModules(librariesFolder: string): void {
  const found = aliases(librariesFolder)
  if (Object.keys(found).length === 0) return
  const folders = Object.entries(found).map(([name, folder]) => [name, pathToFileURL(folder).href])
  register(new URL(hooksFile, import.meta.url), { data: Object.fromEntries(folders) })
  aliasRequire(found)
}

const hooksFile = import.meta.url.endsWith('.ts') ? './alias-hooks.ts' : './alias-hooks.js'

/** Hooks see what is imported. What an older library requires is looked up here, which Node keeps to itself. */
function aliasRequire(found: Record<string, string>): void {
  const lookUp: unknown = Reflect.get(Module, '_resolveFilename')
  if (typeof lookUp !== 'function') return
  Reflect.set(Module, '_resolveFilename', (request: string, ...rest: unknown[]) => {
    const alias = Object.entries(found).find(
      ([name]) => request === name || request.startsWith(`${name}/`),
    )
    const asked = alias ? alias[1] + request.slice(alias[0].length) : request
    return Reflect.apply(lookUp, Module, [asked, ...rest])
  })
}
