// What proves that a seat is this browser's. A game server of one's own has one token for all its tables. The
// public service's pages lead to many hosts, and each table there has a token of its own: none of those hosts
// may learn what opens a seat at another's. It goes by the host's account and the table, because a host who starts
// again has a new code, and its players must find their seats.
import { isRecord } from '../../../engine/records.ts'
import { TOKEN_PATTERN } from '../../../protocol/index.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { newToken } from './new-token.ts'
import { readJson, readStored, store } from './storage.ts'

const KEY = 'quorvell:seat'
const RELAYED_KEY = 'quorvell:seats'

function relayedTokens(): Record<string, unknown> {
  const stored = readJson(RELAYED_KEY)
  return isRecord(stored) ? stored : {}
}

/** For pages that may store nothing: their seat lasts as long as they do. */
const ofThisPage = new Map<string, string>()
const isRelayed = () => relayCodeFromPath() !== null

/** Whose game this page is at. Anybody may give a table of theirs the id of another one. */
let host = ''
/** Waits until the service has said whose seat it opens. */
let pasted: { token: string; tableId: string } | null = null

/** `name` is the service's own for the account that hosts, and stays the same; empty where it hasn't said one. */
export function relayedBy(name: string): void {
  host = name || host
  if (pasted) keep(pasted.token, pasted.tableId)
  pasted = null
}

const named = (tableId: string) => `${host} ${tableId}`
const place = (tableId: string, relayed: boolean) => (relayed ? named(tableId) : KEY)

/** `relayed`: whether the table is reached through a code, or is one of the server that sent this page. */
export function seatToken(tableId: string, relayed = isRelayed()): string {
  const stored = relayed ? relayedTokens()[named(tableId)] : readStored(KEY)
  const kept = typeof stored === 'string' ? stored : ofThisPage.get(place(tableId, relayed))
  if (kept !== undefined && TOKEN_PATTERN.test(kept)) return kept
  const made = newToken()
  keep(made, tableId, relayed)
  return made
}

function keep(token: string, tableId: string, relayed = isRelayed()): void {
  ofThisPage.set(place(tableId, relayed), token)
  if (relayed) store(RELAYED_KEY, JSON.stringify({ ...relayedTokens(), [named(tableId)]: token }))
  else store(KEY, token)
}

export const isSeatCode = (text: string) => TOKEN_PATTERN.test(text.trim())

/** Takes a pasted seat code; false when it is none. */
export function adoptSeatCode(text: string, tableId: string): boolean {
  if (!isSeatCode(text)) return false
  const token = text.trim()
  if (isRelayed()) pasted = { token, tableId }
  else keep(token, tableId)
  return true
}
