// Where the saves of one account lie: a list of them, and the sealed text of each.
import { readdirSync, readFileSync, renameSync, rmdirSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { isThere } from '../../ground/files/is-there.ts'
import { replaceFile } from '../../ground/files/replace-file.ts'
import { isNumber, isText, shape } from '../../ground/input/shape.ts'
import { openSealed } from '../../ground/secrets/sealed-stream.ts'
import { looksEncrypted, type Secrets } from '../../ground/secrets/secrets.ts'
import { askThread } from '../../ground/threads.ts'
import type { CloudFile, Milliseconds } from '../../protocol/index.ts'
import type { KeepOrder } from './keep-thread.ts'
import type { ProveOrder } from './prove-thread.ts'

export interface Shelf {
  /** Throws when the list is there and can't be read. */
  index(): CloudFile[]
  /** The same for a list that is about to grow: a broken one makes room for a new one. */
  indexForSave(): CloudFile[]
  writeIndex(rows: CloudFile[]): void
  /** Where a new text is written before it has its place; null when it is handed over. */
  unfinished(id: string): KeepOrder['to']
  /** Puts the new text in the place of whatever the save held. */
  put(id: string, unfinished: string, text: Uint8Array | null): void
  /** For a new text that gets no place. */
  discard(unfinished: string): void
  text(id: string): Promise<Readable | null>
  drop(id: string): void
  /** Leaves nothing of an account that keeps nothing. */
  tidy(): void
  forget(): void
}

/** A file that is still being written is younger than this. */
const WRITING: Milliseconds = 3_600_000

const isCloudFile = shape<CloudFile>({
  id: isText,
  tableId: isText,
  name: isText,
  bytes: isNumber,
  savedAt: isText,
})

export function diskShelf(folder: string, secrets: Secrets): Shelf {
  const list = join(folder, 'index.json')
  const fileOf = (id: string) => join(folder, `${id}.json`)
  const partOf = (id: string) => join(folder, `${id}.part`)
  const names = () => (isThere(folder) ? readdirSync(folder) : [])

  function rowsIn(held: string): CloudFile[] {
    const rows: unknown = JSON.parse(looksEncrypted(held) ? secrets.decrypt(held) : held)
    if (!Array.isArray(rows)) throw new Error(`${list} holds no list`)
    return rows.filter(isCloudFile)
  }

  /** Throws while another program holds the file: only a missing list is an empty one. */
  const held = () => (isThere(list) ? readFileSync(list, 'utf8').trim() : '[]')

  function forget(): void {
    try {
      rmSync(folder, { recursive: true, force: true })
    } catch {
      // A synced drive may refuse for a while. The list already says the truth.
    }
  }

  return {
    index: () => rowsIn(held()),
    indexForSave() {
      const rows = held()
      try {
        return rowsIn(rows)
      } catch {
        const aside = `${list}.unreadable-${Date.now()}`
        renameSync(list, aside)
        console.error(`  Cloud saves: a list that can’t be read was set aside as ${aside}.`)
        return []
      }
    },
    writeIndex(rows) {
      const sealed = secrets.encrypt(JSON.stringify(rows, null, 1))
      replaceFile(list, sealed, { suffix: '.part', mode: 0o600 })
    },
    unfinished(id) {
      for (const name of names().filter((each) => each.endsWith('.part'))) {
        const path = join(folder, name)
        const { mtimeMs = Date.now() } = statSync(path, { throwIfNoEntry: false }) ?? {}
        if (Date.now() - mtimeMs > WRITING) rmSync(path, { force: true })
      }
      return { path: partOf(id), key: secrets.forWriter() }
    },
    put: (id, unfinished) => renameSync(partOf(unfinished), fileOf(id)),
    discard(unfinished) {
      rmSync(partOf(unfinished), { force: true })
      try {
        // Nobody who keeps nothing has a folder. One that holds anything stays.
        rmdirSync(folder)
      } catch {}
    },
    async text(id) {
      // A synced drive may hold an empty file in the game's place.
      if (!statSync(fileOf(id), { throwIfNoEntry: false })?.size) return null
      const order: ProveOrder = { path: fileOf(id), key: secrets.forWriter() }
      await askThread(import.meta.url, './prove-thread', order)
      return openSealed(fileOf(id), secrets)
    },
    drop: (id) => rmSync(fileOf(id), { force: true }),
    tidy() {
      // Saves may lie here that a broken list no longer names.
      if (!names().some((name) => /^[a-z0-9]{12}\./.test(name))) forget()
    },
    forget,
  }
}

/** For accounts that live in memory themselves. */
export function memoryShelf(): Shelf {
  const files = new Map<string, Uint8Array>()
  let index: CloudFile[] = []
  return {
    index: () => index,
    indexForSave: () => index,
    writeIndex(rows) {
      index = rows
    },
    unfinished: () => null,
    put(id, _unfinished, text) {
      if (text) files.set(id, text)
    },
    discard() {},
    async text(id) {
      const held = files.get(id)
      return held ? Readable.from([held], { objectMode: false }) : null
    },
    drop: (id) => void files.delete(id),
    tidy() {},
    forget() {
      files.clear()
      index = []
    },
  }
}
