// This page's seat at a table: taking it, leaving it, and what the browser remembers of it.
import { clearGameUrl, showGameUrl } from '../gate/game-url.ts'
import type { SitDown } from '../gate/sit-down.ts'
import { ask } from '../service/post-json.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { askEditor, holdsEditorKey } from '../stored/editor-key.ts'
import { newToken } from '../stored/new-token.ts'
import { rememberedPassword, rememberGame } from '../stored/recent-games.ts'
import { seatToken } from '../stored/seat-token.ts'
import { readStored, store } from '../stored/storage.ts'
import { keepInTab, readOfTab } from '../stored/this-tab.ts'
import { createTable, type TableHandle } from '../table/handle.ts'
import { getProfile, type Profile, updateProfile } from '../table/profile.ts'
import type { TableState } from '../table/types.ts'
import { hasLoadedAnew, loadAnewIfNewer } from '../ui/newer-page.ts'
import { alsoUnsent } from '../ui/unsent.ts'
import { autoJoinProfile } from './auto-join.ts'

/** One connection a page, whatever React mounts twice. */
export const table: TableHandle = createTable({
  seatToken,
  // Whoever sits at the computer that keeps the games leads their own there, whatever this browser remembers.
  beforeJoin({ room: id, name }) {
    if (!holdsEditorKey() || relayCodeFromPath() !== null) return null
    return ask('/api/editor/seat', { id, name, code: seatToken(id) }, undefined, askEditor)
  },
})

/** What the table that is being joined will be lent: a game that isn't there yet can't hold it. */
let lent: readonly string[] = []

export const sitDown: SitDown = (fields, lend = []) => {
  lent = lend
  table.join(remembered(fields))
}

/** This page, until it is loaded anew. */
const page = newToken()
/** Which page of this browser sat down last. */
const SITS = 'quorvell:sits'
const STAYS_AWAY = 'quorvell:stays-away'

function remembered(fields: Partial<Profile>): Profile {
  store(SITS, page)
  keepInTab(STAYS_AWAY, '')
  return updateProfile({ ...fields, autoJoin: true, relayCode: relayCodeFromPath() })
}

/** Back to the last table at the start of a visit, unless the address asks for something else. */
export function sitDownAgain(): void {
  const last = !readOfTab(STAYS_AWAY) && autoJoinProfile(getProfile(), window.location)
  if (last) table.join(remembered(last), true)
}

/** Back to the table that this page was sent away from. The seat may be gone, and a newcomer needs the password. */
export function rejoin(): void {
  const { room, password } = getProfile()
  sitDown({ password: password || rememberedPassword(room) })
}

export function leave(): void {
  updateProfile({ autoJoin: false })
  table.leave()
}

export async function changeColor(color: string): Promise<void> {
  const online = table.state().status === 'online'
  const answer = await table.setColor(color)
  if (online && 'error' in answer) return
  updateProfile({ color })
}

const gameOf = ({ status, room }: TableState) => (status === 'online' ? room?.id : undefined)
const sentAway = ({ status }: TableState) => status === 'kicked' || status === 'replaced'

// A browser that stores nothing forgets whose seat it was.
alsoUnsent(() => table.state().me !== null && readStored(SITS) === null)
// Words that the table never heard are shown to whoever typed them.
alsoUnsent(() => table.state().words.length > 0)

// Ahead of every screen: a gate reads the address when it opens, and would ask for the closed game again.
table.subscribe((now, before) => {
  if (gameOf(now) !== gameOf(before)) rememberTable(now)
  // It may have been an update that took the line away.
  if (now.status === 'online' && before.status === 'reconnecting') void loadAnewIfNewer()
  // Nobody asked for a new page, so it shows what the old one did.
  if (now.session === 1 && before.session === 0 && hasLoadedAnew()) table.showHistory()
  // A GM may give this page another seat, and it goes by that seat's name from then on.
  if (now.me && before.me && now.me.id !== before.me.id) {
    updateProfile({ name: now.me.name, color: now.me.color })
  }
  if (sentAway(now) && !sentAway(before)) {
    clearGameUrl()
    // So that a reload shows the gate and doesn't push its way back in. Another tab of this browser, which has the seat
    // now, still finds back by itself.
    if (now.status === 'replaced' && readStored(SITS) !== page) keepInTab(STAYS_AWAY, 'yes')
    else if (getProfile().autoJoin) updateProfile({ autoJoin: false })
  }
})

/** The address and the list of recent games follow the table. */
function rememberTable(now: TableState): void {
  const { room, players } = now
  const id = gameOf(now)
  if (!id || !room) return
  showGameUrl(id)
  if (lent.length > 0) table.updateRoom({ shared: [...lent] })
  lent = []
  const { rememberPassword, password = '' } = getProfile()
  rememberGame({
    id,
    name: room.name || id,
    gm: players.find(({ isGM }) => isGM)?.name ?? null,
    locked: room.hasPassword,
    password: rememberPassword !== false && room.hasPassword ? password : '',
  })
}
