// One file that a store keeps whole: sealed where there is a key, plain where its content is nobody's secret. A
// file written by hand as plain JSON is read too, and is sealed with the next write.
import { mkdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { isThere } from '../files/is-there.ts'
import { type Replacing, replaceFile } from '../files/replace-file.ts'
import { setAside } from '../files/set-aside.ts'
import { isRecord } from '../input/read.ts'
import { reasonOf } from '../input/reason.ts'
import { looksEncrypted, type Secrets } from './secrets.ts'

/** Where the service keeps its files. Without a folder a store lives in memory, and nothing reaches the disk. */
export interface Place {
  dir: string | null
  secrets: Secrets | null
}

/**
 * What happens with a file that is there and can't be read.
 * - refuse: the start fails, and nothing is touched
 * - memory: the store runs from memory and never writes it, for it may be whole and the key wrong
 * - empty: the store starts empty, and the next write replaces it
 * - aside: it is renamed for a person to look at, and the store starts empty
 */
export type WhenUnreadable = 'refuse' | 'memory' | 'empty' | 'aside'

export interface FileForm extends Replacing {
  /** Spaces of indentation, for files that people read. */
  indent?: number
  /** An empty file is as good as none. */
  mayBeEmpty?: boolean
  /** Whether the content is this store's: anything else counts as unreadable. Left out, any record will do. */
  fits?(held: unknown): boolean
}

/** The file opens, and holds something else: another store's, or what somebody wrote by hand. */
export class WrongContent extends Error {
  readonly content: unknown

  constructor(content: unknown) {
    super('it holds something else')
    this.content = content
  }
}

export class SealedFile {
  /** Null when nothing is to reach the disk. */
  readonly path: string | null
  /** True while an unreadable file stands in the way and must not be written over. */
  broken = false
  /** True when the file was plain though there is a key. */
  wasPlain = false
  private readonly secrets: Secrets | null
  private readonly whenUnreadable: WhenUnreadable
  private readonly form: FileForm

  constructor(
    { dir, secrets }: Place,
    name: string,
    whenUnreadable: WhenUnreadable,
    form: FileForm = {},
  ) {
    this.path = dir === null ? null : join(dir, name)
    this.secrets = secrets
    this.whenUnreadable = whenUnreadable
    this.form = { mode: 0o600, ...form }
  }

  /** What the file holds; undefined where there is none. */
  read(): unknown {
    if (!this.path) return undefined
    try {
      if (!isThere(this.path)) return undefined
      const held = readFileSync(this.path, 'utf8').trim()
      if (!held && this.form.mayBeEmpty) return undefined
      const content: unknown = JSON.parse(this.unsealed(held))
      const { fits = isRecord } = this.form
      if (!fits(content)) throw new WrongContent(content)
      return content
    } catch (fault) {
      this.unreadable(this.path, fault)
      return undefined
    }
  }

  /** Replaces the whole file. Throws when it can't be saved; the old one then still stands. */
  write(value: unknown): void {
    if (!this.path || this.broken) return
    const plain = JSON.stringify(value, null, this.form.indent)
    mkdirSync(dirname(this.path), { recursive: true })
    replaceFile(this.path, this.secrets ? this.secrets.encrypt(plain) : plain, this.form)
  }

  private unsealed(held: string): string {
    if (!looksEncrypted(held)) {
      this.wasPlain = this.secrets !== null
      return held
    }
    if (!this.secrets) throw new Error('it is encrypted, and there is no key')
    return this.secrets.decrypt(held)
  }

  private unreadable(path: string, fault: unknown): void {
    if (this.whenUnreadable === 'refuse') throw fault
    if (this.whenUnreadable === 'empty') return
    this.broken = true
    if (this.whenUnreadable === 'memory') {
      console.error(
        `  Could not read ${path}: ${reasonOf(fault)} — it stays as it is, and changes are kept in memory only.`,
      )
      return
    }
    this.broken = !setAside(path, fault)
  }
}
