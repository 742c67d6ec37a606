// What the gate's fields come to: a game to join, a new one to host, or what is missing.
import { type Refusal, refuse } from '../../../protocol/index.ts'
import type { TableOptions } from '../settings/TableOptionsForm.tsx'
import { isSeatCode } from '../stored/seat-token.ts'
import type { Profile } from '../table/profile.ts'

/** Stores the profile with these fields over it, and joins. A new game is lent what its host chose of their own. */
export type SitDown = (fields: Partial<Profile>, lend?: readonly string[]) => void

export interface PickedGame {
  id: string
  /** Empty when only its address is known. */
  name: string
  locked: boolean
}

/** A game somebody chose, with the password that was kept for it. */
export type OnPick = (game: PickedGame & { password?: string }) => void

export interface GateFields {
  name: string
  color: string
  seatCode: string
  systemId: string
  /** The game to host, or null when joining one. */
  hosting: TableOptions | null
  picked: PickedGame | null
  password: string
  rememberPassword: boolean
  /** Of the account signed in. */
  username?: string | undefined
}

const MAX_SLUG = 30

/** The id of a new game: readable, and new. */
export function newTableId(gameName: string): string {
  const slug = gameName
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, MAX_SLUG)
  return `${slug || 'game'}-${Math.random().toString(36).slice(2, 6)}`
}

export function whatToJoin(fields: GateFields): (Partial<Profile> & { room: string }) | Refusal {
  const { color, systemId, hosting, picked } = fields
  const name = fields.name.trim()
  if (!name) return refuse('Pick a name first — it’s how the table will know you.')
  if (fields.seatCode.trim() && !isSeatCode(fields.seatCode)) {
    return refuse('That seat code doesn’t look right. Copy it again from your other device.')
  }
  if (hosting) {
    const { password, maxPlayers, listed, shareContent } = hosting
    const gameName = hosting.name.trim() || `${fields.username ?? name}’s Game`
    const game = {
      room: newTableId(gameName),
      gameName,
      systemId,
      listed,
      maxPlayers,
      shareContent,
    }
    return { name, color, password, rememberPassword: true, ...game }
  }
  if (!picked) return refuse('Pick a game to join, or host one of your own.')
  const { password, rememberPassword } = fields
  const game = { room: picked.id, gameName: picked.name, systemId }
  return { name, color, password, rememberPassword, ...game }
}
