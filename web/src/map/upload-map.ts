import { refuse, refused } from '../../../protocol/index.ts'
import { seatToken } from '../stored/seat-token.ts'
import { encodedName } from './encoded-name.ts'

/** Sends a picture as the table's new map. Answers why it didn't work, if it didn't. */
export async function uploadMap(tableId: string, file: File): Promise<object> {
  try {
    const response = await fetch(`/api/tables/${encodeURIComponent(tableId)}/map`, {
      method: 'POST',
      headers: {
        'X-Seat-Token': seatToken(tableId),
        'X-File-Name': encodedName(file.name),
        'Content-Type': file.type || 'application/octet-stream',
      },
      body: file,
    })
    const answer: unknown = await response.json().catch(() => ({}))
    if (response.ok) return {}
    return refused(answer) ? answer : refuse('That upload didn’t work.')
  } catch (fault) {
    const message = fault instanceof Error ? fault.message : String(fault)
    return refuse(`That upload didn’t finish (${message}).`)
  }
}
