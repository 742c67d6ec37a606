/** More than any page says before others are heard again. */
const MOST_AT_ONCE = 300

/** What of a connection it takes to end one that floods the server. */
interface Connection {
  on(event: 'packet', hear: () => void): unknown
  close(discard: true): unknown
}

/** Ends a connection that says too much at once; `counts` tells whether it is held to that now. */
export function endOutbursts(connection: Connection, counts: () => boolean = () => true): void {
  let said = 0
  connection.on('packet', () => {
    if (!counts()) return
    if (said === 0) setImmediate(() => (said = 0))
    said += 1
    if (said > MOST_AT_ONCE) connection.close(true)
  })
}
