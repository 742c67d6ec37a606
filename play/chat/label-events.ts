import { plainText, text } from '../../ground/input/read.ts'
import { MAX_LABEL, MAX_LABELS, refuse } from '../../protocol/index.ts'
import type { Connection } from '../connection/connection.ts'
import type { Core } from '../core.ts'

const KEY = /^[A-Za-z][A-Za-z0-9_.-]*$/
const MAX_KEY = 60

/** The table's own words for the sheet's words. An empty name brings the game system's word back. */
export function registerLabelEvents(
  connection: Connection,
  core: Pick<Core, 'pushRoom' | 'saveTable'>,
): void {
  connection.on(
    'gm:labels:set',
    { who: 'gm', refusal: 'Only the GM renames things.' },
    (payload, { room }) => {
      const key = text(payload.key, MAX_KEY)
      if (!KEY.test(key)) return refuse('That isn’t something on the sheet.')
      const name = plainText(payload.name, MAX_LABEL).trim()
      // A legal key may be "constructor", so the map has no members but its own.
      const labels = Object.assign(Object.create(null), room.labels)
      if (name === '') delete labels[key]
      else if (key in labels || Object.keys(labels).length < MAX_LABELS) labels[key] = name
      else return refuse('That is as many renames as one table can hold.')
      room.labels = Object.keys(labels).length > 0 ? labels : null
      core.saveTable(room)
      core.pushRoom(room)
      return { ok: true }
    },
  )
}
