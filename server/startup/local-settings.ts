// A host machine's own settings. They fill only what the environment leaves unset, so that a one-off run can
// say otherwise.
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'

export const SETTINGS_FILE = 'quorvell.local.json'

const FILLS: [block: string, key: string, variable: string][] = [
  ['accounts', 'mode', 'QUORVELL_ACCOUNTS'],
  ['accounts', 'dir', 'QUORVELL_ACCOUNTS_DIR'],
  ['cloud', 'dir', 'QUORVELL_CLOUD_DIR'],
  ['accounts', 'publicUrl', 'QUORVELL_PUBLIC_URL'],
  ['payments', 'provider', 'QUORVELL_PAYMENTS'],
  ['operator', 'name', 'QUORVELL_OPERATOR'],
  ['discord', 'invite', 'QUORVELL_DISCORD_INVITE'],
  ['admin', 'email', 'QUORVELL_ADMIN_EMAIL'],
]

/** Reads the first settings file there is; a broken one is said and ignored, and no other is tried. */
export function loadLocalSettings(folders: string[], env: NodeJS.ProcessEnv = process.env): void {
  const file = folders.map((folder) => join(folder, SETTINGS_FILE)).find(existsSync)
  if (!file) return
  let settings: unknown
  try {
    settings = JSON.parse(readFileSync(file, 'utf8'))
    if (settings === null) throw new Error('it holds nothing')
  } catch (fault) {
    console.error(`  Couldn't read ${file}: ${reasonOf(fault)} — ignoring it.`)
    return
  }
  for (const [block, key, variable] of FILLS) {
    const group = isRecord(settings) ? settings[block] : undefined
    const value = isRecord(group) ? group[key] : undefined
    if (value && !env[variable]) env[variable] = text(value)
  }
  console.log(`  Settings: ${file}`)
}
