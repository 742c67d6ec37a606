// What proves that a seat is this browser's. A game server of one's own has one token for all its tables. The
// public service's pages lead to many hosts, and each table there has a token of its own: none of those hosts
// may learn what opens a seat at another's. It goes by the table alone, because a host who starts again has a
// new code, and its players must find their seats.
import { TOKEN_PATTERN } from '../../../protocol/index.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { newToken } from './new-token.ts'
import { isRecord, readJson, readStored, store } from './storage.ts'

const KEY = 'quorvell:seat'
const RELAYED_KEY = 'quorvell:seats'

function relayedTokens(): Record<string, unknown> {
  const stored = readJson(RELAYED_KEY)
  return isRecord(stored) ? stored : {}
}

/** For pages that may store nothing: their seat lasts as long as they do. */
const ofThisPage = new Map<string, string>()
const isRelayed = () => relayCodeFromPath() !== null
const place = (tableId: string, relayed: boolean) => (relayed ? `${RELAYED_KEY} ${tableId}` : KEY)

/** `relayed`: whether the table is reached through a code, or is one of the server that sent this page. */
export function seatToken(tableId: string, relayed = isRelayed()): string {
  const stored = relayed ? relayedTokens()[tableId] : readStored(KEY)
  const kept = typeof stored === 'string' ? stored : ofThisPage.get(place(tableId, relayed))
  if (kept !== undefined && TOKEN_PATTERN.test(kept)) return kept
  const made = newToken()
  keep(made, tableId, relayed)
  return made
}

function keep(token: string, tableId: string, relayed = isRelayed()): void {
  ofThisPage.set(place(tableId, relayed), token)
  if (relayed) store(RELAYED_KEY, JSON.stringify({ ...relayedTokens(), [tableId]: token }))
  else store(KEY, token)
}

export const isSeatCode = (text: string) => TOKEN_PATTERN.test(text.trim())

/** Takes a pasted seat code; false when it is none. */
export function adoptSeatCode(text: string, tableId: string): boolean {
  if (!isSeatCode(text)) return false
  keep(text.trim(), tableId)
  return true
}
