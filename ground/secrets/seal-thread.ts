// Runs in a thread of its own, so that no table waits while a large file is joined, sealed and written. It keeps
// every record's text, as bytes, and is handed only those that changed.
import { parentPort, workerData } from 'node:worker_threads'
import { replaceFile } from '../files/replace-file.ts'
import { reasonOf } from '../input/reason.ts'
import {
  FREE,
  type FromThread,
  type Section,
  TAKEN,
  type ThreadData,
  type ToThread,
} from './seal-messages.ts'
import { Secrets } from './secrets.ts'

const { path, suffix, key, version, sections, turn }: ThreadData = workerData
const secrets = key ? new Secrets(Buffer.from(key)) : null
const records = new Map(sections.map(({ name }) => [name, new Map<string, Buffer>()]))

parentPort?.on('message', ({ changes, write }: ToThread) => {
  for (const [section, id, text] of changes) {
    const held = records.get(section)
    if (text === null) held?.delete(id)
    else held?.set(id, Buffer.from(text))
  }
  if (!write) return
  const answer: FromThread = { fault: save() }
  parentPort?.postMessage(answer)
})

function* document(): Generator<string | Buffer> {
  yield version === undefined ? '{' : `{"version":${version},`
  for (const [place, section] of sections.entries()) {
    if (place > 0) yield ','
    yield* members(section)
  }
  yield '}'
}

function* members({ name, form }: Section): Generator<string | Buffer> {
  const list = form === 'list'
  yield `${JSON.stringify(name)}:${list ? '[' : '{'}`
  let first = true
  for (const [id, text] of records.get(name) ?? []) {
    yield `${first ? '' : ','}${list ? '' : `${JSON.stringify(id)}:`}`
    yield text
    first = false
  }
  yield list ? ']' : '}'
}

function save(): string | null {
  let whole: string | Buffer
  try {
    whole = secrets ? secrets.encryptParts(document()) : [...document()].join('')
  } catch (fault) {
    return reasonOf(fault)
  }
  // A server that stops writes the last state by itself; an older one must not land on top of it.
  if (Atomics.compareExchange(turn, 0, FREE, TAKEN) !== FREE) return 'the server is stopping'
  try {
    replaceFile(path, whole, { suffix, mode: 0o600 })
    return null
  } catch (fault) {
    return reasonOf(fault)
  } finally {
    Atomics.store(turn, 0, FREE)
    Atomics.notify(turn, 0)
  }
}
