// What proves that this computer's games are its person's own. The browser keeps it for one port alone and loses it with
// the app; among the backups it lasts as long as the games do, which nobody could lead without it.
import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { whenFree } from '../../ground/files/held.ts'
import { replaceFile } from '../../ground/files/replace-file.ts'
import { text } from '../../ground/input/read.ts'
import { TOKEN_PATTERN } from '../../protocol/index.ts'
import type { Page } from '../shell/shell.ts'

const FILE = 'seat-code.txt'

/** Gives it to the page of one's own server, unless that page has one, which then is the one to keep. */
export async function keepSeat(page: Page, origin: string, backups: string): Promise<void> {
  const file = join(backups, FILE)
  const kept = read(file)
  const ours = kept ?? randomBytes(24).toString('base64url')
  // The window may have gone on to a stranger's page meanwhile.
  const held = await page.run(`(() => {
  if (location.origin !== ${JSON.stringify(origin)}) return null
  const held = localStorage.getItem('quorvell:seat')
  if (!held) localStorage.setItem('quorvell:seat', '${ours}')
  return held || '${ours}'
})()`)
  const code = text(held)
  if (!TOKEN_PATTERN.test(code) || code === kept) return
  mkdirSync(backups, { recursive: true })
  await whenFree(() => replaceFile(file, code, { mode: 0o600 }))
}

function read(file: string): string | null {
  try {
    const code = readFileSync(file, 'utf8').trim()
    return TOKEN_PATTERN.test(code) ? code : null
  } catch {
    return null
  }
}
