// The whole game as a file: fetched for its GM, and brought back as a new table.
import { isRecord } from '../../../engine/records.ts'
import { type Refusal, refuse, refused } from '../../../protocol/index.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { rememberGame } from '../stored/recent-games.ts'
import { seatToken } from '../stored/seat-token.ts'
import { getProfile } from '../table/profile.ts'

const LINK_KEPT_MS = 10_000
const OUT_OF_REACH =
  'In a game that you joined by its code, only the GM’s own page can save a copy. Ask them for one.'

export interface Backup {
  text: string
  fileName: string
}

const unfinished = (fault: unknown) =>
  refuse(`That didn’t finish (${fault instanceof Error ? fault.message : String(fault)}).`)

export async function fetchBackup(tableId: string): Promise<Backup | Refusal> {
  if (relayCodeFromPath() !== null) return refuse(OUT_OF_REACH)
  try {
    const response = await fetch(`/api/tables/${encodeURIComponent(tableId)}/backup`, {
      headers: { 'X-Seat-Token': seatToken(tableId) },
    })
    if (!response.ok) {
      const answer: unknown = await response.json().catch(() => null)
      return refused(answer) ? answer : refuse(`HTTP ${response.status}`)
    }
    const named = /filename="([^"]+)"/.exec(response.headers.get('Content-Disposition') ?? '')
    return { text: await response.text(), fileName: named?.[1] ?? 'table.quorvell.json' }
  } catch (fault) {
    return unfinished(fault)
  }
}

export function download({ text, fileName }: Backup): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([text], { type: 'application/json' }))
  link.download = fileName
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), LINK_KEPT_MS)
}

/** Answers what came of it, in words. The new game stands among those that this browser has been to. */
export async function restoreBackup(file: File): Promise<{ done: string } | Refusal> {
  try {
    const response = await fetch('/api/tables/restore', {
      method: 'POST',
      // Whoever brings a game back is its GM. It opens on this page's own server, wherever this table is.
      headers: { 'Content-Type': 'application/json', 'X-Seat-Token': seatToken('', false) },
      body: file,
    })
    const answer: unknown = await response.json().catch(() => null)
    if (refused(answer)) return answer
    if (!response.ok || !isRecord(answer)) return refuse('That backup didn’t go back in.')
    const { note, seats, missingImages } = answer
    const [id, name] = [String(answer.id), String(answer.name)]
    // Nobody sits there yet, and until then no list of games shows it.
    const gm = getProfile().name
    const { host } = window.location
    rememberGame({ id, name, gm, locked: false, password: '', host })
    const missing = Array.isArray(missingImages) ? missingImages.length : 0
    const pictures = missing > 0 ? ` Missing pictures: ${missing}.` : ''
    const players =
      Number(seats) > 1
        ? ' Players who come in as somebody new get their old seats from you, under “At the table”.'
        : ''
    const size = `${seats} ${seats === 1 ? 'seat' : 'seats'}`
    return {
      done: `${note} “${name}” is in the server browser with ${size}.${pictures} You find it under “Recent” on the start page, and are its GM.${players}`,
    }
  } catch (fault) {
    return unfinished(fault)
  }
}
