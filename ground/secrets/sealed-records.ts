// A large sealed file of many records, written off the event loop: every change hands over one record, and all
// changes that wait for a write share the next one.
import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import type { Worker } from 'node:worker_threads'
import { setAside } from '../files/set-aside.ts'
import { isRecord } from '../input/read.ts'
import { reasonOf } from '../input/reason.ts'
import { startThread } from '../threads.ts'
import {
  type Change,
  CLOSED,
  FREE,
  type FromThread,
  type Section,
  TAKEN,
  type ThreadData,
  type ToThread,
} from './seal-messages.ts'
import { type Place, SealedFile, type WhenUnreadable, WrongContent } from './sealed-file.ts'

export interface RecordsForm {
  /** For a file that names one. */
  version?: number
  sections: Section[]
  whenUnreadable: WhenUnreadable
  suffix?: string
  mayBeEmpty?: boolean
  /** The whole content as it is now, for the write of a server that stops. */
  whole(): unknown
}

/** Handing over more at once would hold up the tables. */
const MANY_CHANGES = 100

interface Waiting {
  done(): void
  fail(fault: Error): void
}

/** An older file may lack all but the first. */
function holds(held: unknown, sections: Section[]): boolean {
  if (!isRecord(held)) return false
  return sections.every(({ name, form }, place) => {
    const records = held[name]
    if (records === undefined) return place > 0
    return form === 'list' ? Array.isArray(records) : isRecord(records)
  })
}

export class SealedRecords {
  private readonly file: SealedFile
  private readonly place: Place
  private readonly form: RecordsForm
  private readonly turn = new Int32Array(new SharedArrayBuffer(4))
  private changes = new Map<string, Change>()
  private waiting: Waiting[] = []
  private writing: Waiting[] | null = null
  private thread: Worker | null = null
  private closed = false
  /** Whether something changed that no write under way carries. */
  private unsaved = false

  constructor(place: Place, name: string, form: RecordsForm) {
    this.place = place
    this.form = form
    const { sections, whenUnreadable, suffix = '.tmp', mayBeEmpty = false } = form
    const fits = (held: unknown) => holds(held, sections)
    this.file = new SealedFile(place, name, whenUnreadable, { suffix, mayBeEmpty, fits })
  }

  /** True while an unreadable file must not be written over. */
  get broken(): boolean {
    return this.file.broken
  }

  /**
   * What a store goes on with whose file couldn't be read. One that opened and holds something else is set aside, and
   * what there is of the store's in it still counts. Any other may be whole all the same: nothing is written over it.
   */
  leftOf(fault: unknown): unknown {
    const isOdd = fault instanceof WrongContent
    this.file.broken = !isOdd || !setAside(this.file.path ?? '', fault)
    this.unsaved = !this.file.broken
    return isOdd ? fault.content : undefined
  }

  get wasPlain(): boolean {
    return this.file.wasPlain
  }

  /** What the file holds; undefined where there is none. What is kept of it must be handed to `startFrom`. */
  read(): unknown {
    return this.file.read()
  }

  /** Tells the thread what the file holds already. That takes a while, so it is done while nobody waits yet. */
  startFrom(section: string, records: ReadonlyMap<string, unknown>): void {
    if (!this.file.path || this.file.broken || records.size === 0) return
    const changes = Array.from(records, ([id, record]): Change => {
      return [section, id, JSON.stringify(record)]
    })
    this.send({ changes, write: false })
  }

  set(section: string, id: string, record: unknown): void {
    this.note(section, id, JSON.stringify(record))
  }

  delete(section: string, id: string): void {
    this.note(section, id, null)
  }

  /** Settles when every change so far is on the disk; rejects when it couldn't be written, and keeps it all. */
  async written(): Promise<void> {
    if (!this.file.path || this.file.broken) return
    // The thread is gone, and whoever is answered in the last second relies on the disk all the same.
    if (this.closed) return this.writeNow()
    return new Promise((done, fail) => {
      this.waiting.push({ done, fail })
      this.next()
    })
  }

  /** Writes everything here and now. Only before the first change, or after the last write of the thread. */
  writeNow(): void {
    this.file.write(this.form.whole())
  }

  /** Writes what waits: the server stops. */
  flush(): void {
    if (this.closed) return
    const waiting = [...(this.writing ?? []), ...this.waiting]
    while (Atomics.compareExchange(this.turn, 0, FREE, CLOSED) !== FREE) {
      Atomics.wait(this.turn, 0, TAKEN, 50)
    }
    this.closed = true
    void this.thread?.terminate()
    this.writing = null
    this.waiting = []
    try {
      if (this.unsaved || waiting.length > 0) this.writeNow()
    } catch (fault) {
      for (const { fail } of waiting) fail(new Error(reasonOf(fault)))
      throw fault
    }
    for (const { done } of waiting) done()
  }

  private note(section: string, id: string, text: string | null): void {
    if (!this.file.path || this.file.broken) return
    this.changes.set(`${section}\n${id}`, [section, id, text])
    this.unsaved = true
    if (this.thread && this.changes.size >= MANY_CHANGES) this.handOver(false)
  }

  private handOver(write: boolean): void {
    this.send({ changes: [...this.changes.values()], write })
    this.changes = new Map()
  }

  private next(): void {
    if (this.writing || this.waiting.length === 0) return
    this.writing = this.waiting
    this.waiting = []
    try {
      this.handOver(true)
      this.unsaved = false
    } catch (fault) {
      this.settle(reasonOf(fault))
    }
  }

  private settle(fault: string | null): void {
    const settled = this.writing ?? []
    this.writing = null
    if (fault !== null) this.unsaved = true
    for (const { done, fail } of settled) {
      if (fault === null) done()
      else fail(new Error(fault))
    }
    // Whoever takes back what couldn't be written does so before the next write.
    if (fault === null) this.next()
    else setImmediate(() => this.next())
  }

  private send(order: ToThread): void {
    this.open().postMessage(order)
  }

  private open(): Worker {
    if (this.thread) return this.thread
    const path = this.file.path ?? ''
    mkdirSync(dirname(path), { recursive: true })
    const { version, sections, suffix = '.tmp' } = this.form
    const data: ThreadData = {
      path,
      // Its own, so that the write of a stopping server never meets a half-written one.
      suffix: `-thread${suffix}`,
      key: this.place.secrets?.forWriter() ?? null,
      version,
      sections,
      turn: this.turn,
    }
    const thread = startThread(import.meta.url, './seal-thread', data)
    thread.on('message', ({ fault }: FromThread) => this.settle(fault))
    thread.on('error', (fault) => {
      this.thread = null
      // It may have died with the file in its hands, and nobody could write it any more.
      Atomics.compareExchange(this.turn, 0, TAKEN, FREE)
      this.handOverAgain()
      this.settle(fault.message)
    })
    this.thread = thread
    return thread
  }

  /** A new thread knows nothing yet. */
  private handOverAgain(): void {
    const whole = this.form.whole()
    for (const { name, form } of this.form.sections) {
      const held = Reflect.get(Object(whole), name)
      for (const [id, record] of Object.entries(Object(held))) {
        const own = form === 'list' ? String(Reflect.get(Object(record), 'id') ?? id) : id
        if (!this.changes.has(`${name}\n${own}`)) this.set(name, own, record)
      }
    }
  }
}
