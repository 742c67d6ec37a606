// Runs in the thread where Node looks modules up.
import { readFileSync } from 'node:fs'
import type { InitializeHook, ResolveHook } from 'node:module'

let folders: Record<string, string> = {}

export const initialize: InitializeHook<Record<string, string>> = (found) => {
  folders = found
}

export const resolve: ResolveHook = (specifier, context, next) => {
  const name = Object.keys(folders).find(
    (each) => specifier === each || specifier.startsWith(`${each}/`),
  )
  const folder = name && folders[name]
  if (!name || !folder) return next(specifier, context)
  const inside = specifier.slice(name.length + 1)
  return next(inside ? `${folder}/${inside}` : `${folder}/${entryOf(folder)}`, context)
}

/** A file address has no look-up of its own for a package's main file. */
function entryOf(folder: string): string {
  const manifest = JSON.parse(readFileSync(new URL(`${folder}/package.json`), 'utf8'))
  const main = manifest.exports?.['.'] ?? manifest.exports ?? manifest.main
  const entry = typeof main === 'object' ? (main.import ?? main.default) : main
  const file = typeof entry === 'object' ? entry.default : entry
  return typeof file === 'string' ? file.replace(/^\.\//, '') : 'index.js'
}
