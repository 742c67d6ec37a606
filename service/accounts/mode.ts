import { statSync } from 'node:fs'
import { env } from 'node:process'
import type { AccountConfig } from '../../protocol/index.ts'

export type Mode = AccountConfig['mode']

/** Accounts are never kept anywhere but in their folder; while it is missing, they stay off. */
export function resolveMode(asked: string, dir: string | null): Mode {
  if (asked === 'preview') return 'preview'
  if (asked !== 'on') return 'off'
  if (dir && statSync(dir, { throwIfNoEntry: false })?.isDirectory()) return 'on'
  console.error(
    `  Accounts: QUORVELL_ACCOUNTS=on, but the folder QUORVELL_ACCOUNTS_DIR (${dir || 'not set'}) doesn't exist.`,
  )
  console.error(
    env.QUORVELL_CHILD === '1'
      ? '  Accounts stay OFF until it is there — unlock the drive and the host restarts itself to pick them up.'
      : "  Accounts stay OFF — they won't be saved anywhere else. Create the folder (on the encrypted drive) and restart.",
  )
  return 'off'
}
