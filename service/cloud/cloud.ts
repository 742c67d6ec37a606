// Copies of games under their GM's account, so that a campaign outlives the computer it was played on. A copy is
// the very text of the game's backup. Saves may lie on another provider's storage: nothing readable goes there,
// and no folder tells whose it is.
import { createHash, randomBytes } from 'node:crypto'
import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Readable } from 'node:stream'
import { SIGN_IN_FIRST } from '../../ground/http/json-routes.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Secrets } from '../../ground/secrets/secrets.ts'
import { askThread } from '../../ground/threads.ts'
import { allowanceFor } from '../../ground/tiers.ts'
import type { Answered, CloudFile, ServiceReads, ServiceRefusal } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import type { KeepOrder, Kept } from './keep-thread.ts'
import { diskShelf, memoryShelf, type Shelf } from './shelf.ts'

export const FORMAT = 'quorvell.table'
const MB = 1024 * 1024
/** The largest backup that is kept, in bytes. */
export const MAX_FILE = 20 * MB
/** The shape of a save's id. */
const ID = /^[a-z0-9]{12}$/

type Owner = Pick<Account, 'id' | 'tier'>
type Saved = Answered<'/api/cloud/save'>
type List = Pick<ServiceReads['/api/cloud'], 'files' | 'used' | 'quota' | 'unavailable'>

const GONE = 'Cloud saves aren’t available right now — the drive they live on isn’t there.'
const HELD = 'Your cloud saves can’t be read right now. Try again in a minute.'
const AT_HOME = 'Your game is still saved on your own computer.'
const NOT_THERE: ServiceRefusal = { status: 404, error: 'That save isn’t there.' }

export class Cloud {
  /** A folder for the saves alone, where they don't lie beside the accounts. */
  readonly at: string | null
  /** Null keeps everything in memory: without a key nothing is written. */
  readonly root: string | null
  private readonly secrets: Secrets | null
  private readonly memory = new Map<string, Shelf>()
  private readonly forgotten = new Set<string>()

  constructor(
    accountsDir: string | null,
    secrets: Secrets | null,
    { at = null }: { at?: string | null } = {},
  ) {
    this.at = at
    this.secrets = secrets
    const beside = at ?? accountsDir
    this.root = beside && secrets ? join(beside, 'cloud') : null
  }

  available(): { ok: true } | { ok: false; error: string; where: string } {
    if (!this.at || (existsSync(this.at) && statSync(this.at).isDirectory())) return { ok: true }
    return { ok: false, error: `${GONE} ${AT_HOME}`, where: this.at }
  }

  list(account: Owner): List {
    const nothing = { files: [], used: 0, quota: 0 }
    const available = this.available()
    if (!available.ok) return { ...nothing, unavailable: available.error }
    try {
      const files = this.shelfOf(account.id)
        .index()
        .toSorted((one, other) => other.savedAt.localeCompare(one.savedAt))
      return { files, used: roomOf(files), quota: quotaOf(account) }
    } catch (fault) {
      return { ...nothing, unavailable: unreadable(fault).error }
    }
  }

  /** Why an account can keep nothing, whatever it is. */
  refusalFor(account: Owner): ServiceRefusal | null {
    const available = this.available()
    if (!available.ok) return { error: available.error }
    if (quotaOf(account) > 0) return null
    return {
      status: 402,
      error:
        'Cloud saves come with a membership, from Pro up. Your games are still saved on your own computer.',
      upgrade: true,
    }
  }

  /** `body` is JSON with the backup's text in it, as it was sent; it is gone afterwards. The same table's older copy is replaced. */
  async save(account: Owner, body: Uint8Array): Promise<Saved | ServiceRefusal> {
    const refusal = this.refusalFor(account)
    if (refusal) return refusal
    const shelf = this.shelfOf(account.id)
    const id = newId()
    const to = shelf.unfinished(id)
    const order: KeepOrder = { body, maxBytes: MAX_FILE, format: FORMAT, to }
    const kept = await askThread<Kept | ServiceRefusal>(import.meta.url, './keep-thread', order, [
      body,
    ])
    if ('error' in kept) return kept
    // From here on nothing waits, so that two saves at once both end up in the list.
    try {
      return this.place(account, shelf, id, kept)
    } finally {
      shelf.discard(id)
    }
  }

  private place(account: Owner, shelf: Shelf, newId: string, kept: Kept): Saved | ServiceRefusal {
    if (this.forgotten.has(account.id)) return SIGN_IN_FIRST
    const { text, ...about } = kept
    let rows: CloudFile[]
    try {
      rows = shelf.indexForSave()
    } catch (fault) {
      return unreadable(fault)
    }
    const old = rows.find(({ tableId }) => tableId !== '' && tableId === about.tableId)
    const others = rows.filter((row) => row !== old)
    const left = quotaOf(account) - roomOf(others)
    if (about.bytes > left) return full(about.bytes, left)
    const file = { id: old?.id ?? newId, ...about, savedAt: new Date().toISOString() }
    shelf.put(file.id, newId, text)
    try {
      shelf.writeIndex([...others, file])
    } catch (fault) {
      if (!old) shelf.drop(file.id)
      throw fault
    }
    return { ok: true, file, replaced: old !== undefined }
  }

  /** A save's name and text; null when the account has no such save. Rejects when it can't be opened. */
  async read(accountId: string, id: string): Promise<{ name: string; text: Readable } | null> {
    const shelf = this.shelfOf(accountId)
    const row = ID.test(id) && shelf.index().find((each) => each.id === id)
    const text = row && (await shelf.text(id))
    return text ? { name: row.name, text } : null
  }

  remove(accountId: string, id: string): { ok: true } | ServiceRefusal {
    const shelf = this.shelfOf(accountId)
    let rows: CloudFile[]
    try {
      rows = shelf.index()
    } catch (fault) {
      return unreadable(fault)
    }
    const left = rows.filter((row) => row.id !== id)
    if (left.length === rows.length) return NOT_THERE
    shelf.drop(id)
    shelf.writeIndex(left)
    if (left.length === 0) shelf.tidy()
    return { ok: true }
  }

  /** Everything of an account that is deleted, and whatever is on its way. */
  forget(accountId: string): void {
    this.forgotten.add(accountId)
    this.shelfOf(accountId).forget()
    this.memory.delete(accountId)
  }

  /** Null when everything stays in memory. */
  folderFor(accountId: string): string | null {
    const name = createHash('sha256').update(`cloud:${accountId}`).digest('hex').slice(0, 24)
    return this.root && join(this.root, name)
  }

  private shelfOf(accountId: string): Shelf {
    const folder = this.folderFor(accountId)
    if (folder && this.secrets) return diskShelf(folder, this.secrets)
    const shelf = this.memory.get(accountId) ?? memoryShelf()
    this.memory.set(accountId, shelf)
    return shelf
  }
}

function quotaOf({ tier }: Owner): number {
  return (allowanceFor(tier || 'free').cloudMB ?? Number.POSITIVE_INFINITY) * MB
}

const roomOf = (rows: CloudFile[]) => rows.reduce((sum, { bytes }) => sum + bytes, 0)

function newId(): string {
  const signs = randomBytes(9).toString('base64url').toLowerCase()
  return signs.replace(/[^a-z0-9]/g, '').padEnd(12, '0')
}

function full(bytes: number, left: number): ServiceRefusal {
  const needs = Math.ceil(bytes / MB)
  const has = Math.max(0, Math.floor(left / MB))
  return {
    status: 402,
    error: `That needs ${needs} MB and you have ${has} MB left. Delete an old save, or move up a membership.`,
    full: true,
  }
}

function unreadable(fault: unknown): ServiceRefusal {
  console.error(`  Cloud saves: a list can’t be read (${reasonOf(fault)}).`)
  return { status: 503, error: HELD }
}
