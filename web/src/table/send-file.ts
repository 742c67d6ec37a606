import { isRecord } from '../../../engine/records.ts'
import {
  type Refusal,
  refuse,
  refused,
  tooLarge,
  type UploadKind,
} from '../../../protocol/index.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { seatToken } from '../stored/seat-token.ts'
import { alsoUnsent } from '../ui/unsent.ts'
import { encodedName } from './encoded-name.ts'

const NOT_RELAYED =
  'Pictures and music don’t reach a game that you joined by its code. Send them from the GM’s own network.'

let underWay = 0
alsoUnsent(() => underWay > 0)

/**
 * Sends a file to the table. Answers why it didn't work, if it didn't: in the server's words, or else in those of
 * `otherwise`, or of `lost` where nobody answered.
 */
export async function sendFile(
  tableId: string,
  kind: UploadKind,
  file: File,
  otherwise: string,
  lost?: string,
): Promise<Refusal | object> {
  if (relayCodeFromPath() !== null) return refuse(NOT_RELAYED)
  underWay += 1
  try {
    const response = await fetch(`/api/tables/${encodeURIComponent(tableId)}/${kind}`, {
      method: 'POST',
      headers: {
        'X-Seat-Token': seatToken(tableId),
        'X-File-Name': encodedName(file.name),
        'Content-Type': file.type || 'application/octet-stream',
      },
      body: file,
    })
    // The server stops reading at the limit, and can’t say how large the file is.
    const large = response.status === 413 && tooLarge(kind, file.size)
    if (large) return large
    const answer: unknown = await response.json().catch(() => null)
    if (refused(answer)) return answer
    return response.ok && isRecord(answer) ? answer : refuse(otherwise)
  } catch (fault) {
    const message = fault instanceof Error ? fault.message : String(fault)
    return refuse(lost ?? `That upload didn’t finish (${message}).`)
  } finally {
    underWay -= 1
  }
}
