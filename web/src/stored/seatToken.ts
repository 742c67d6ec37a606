// What proves that a seat is this browser's. A game server of one's own has one token for all its tables. The
// public service's pages lead to many hosts, and each table there has a token of its own: none of those hosts
// may learn what opens a seat at another's.
import { relayCodeFromPath } from '../table/relay.ts'
import { isRecord, readJson, readStored, store } from './storage.ts'

const KEY = 'quorvell:seat'
const RELAYED_KEY = 'quorvell:seats'
const TOKEN = /^[A-Za-z0-9_-]{16,64}$/

function newToken(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(24))
  return btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replace(/=+$/, '')
}

function relayedTokens(): Record<string, unknown> {
  const stored = readJson(RELAYED_KEY)
  return isRecord(stored) ? stored : {}
}

/** The code is in the name, because two hosts may have tables of one id. */
const place = (code: string, tableId: string) => `${code}/${tableId}`

export function seatToken(tableId: string): string {
  const code = relayCodeFromPath()
  const kept = code === null ? readStored(KEY) : relayedTokens()[place(code, tableId)]
  if (typeof kept === 'string' && TOKEN.test(kept)) return kept
  const made = newToken()
  keep(made, tableId)
  return made
}

function keep(token: string, tableId: string): void {
  const code = relayCodeFromPath()
  if (code === null) store(KEY, token)
  else {
    const tokens = { ...relayedTokens(), [place(code, tableId)]: token }
    store(RELAYED_KEY, JSON.stringify(tokens))
  }
}

export const isSeatCode = (text: string) => TOKEN.test(text.trim())

/** Takes a pasted seat code; false when it is none. */
export function adoptSeatCode(text: string, tableId: string): boolean {
  if (!isSeatCode(text)) return false
  keep(text.trim(), tableId)
  return true
}
