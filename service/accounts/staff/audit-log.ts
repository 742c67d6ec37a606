// What staff have changed, one line a change. Nothing here takes a line out again; the oldest go when there are too
// many. It holds names, ids and short details, never addresses, passwords or what is in a ticket.
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { isThere } from '../../../ground/files/is-there.ts'
import { replaceFile } from '../../../ground/files/replace-file.ts'
import { setAside } from '../../../ground/files/set-aside.ts'
import { list, number, record, text, wholeNumber } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import type { Milliseconds } from '../../../protocol/index.ts'

/** About a year of ordinary use. */
export const KEEP = 20_000
const MOST_SHOWN = 200

const BEGIN = Buffer.from('{\n  "lines": [\n    ')
const BETWEEN = ',\n    '
const END = Buffer.from('\n  ]\n}')

export interface AuditLine {
  at: Milliseconds
  who: string
  what: string
  target: string
  detail: string
}

export class Audit {
  readonly dir: string | null
  /** Null keeps the log in memory. */
  readonly file: string | null
  /** Oldest first. */
  readonly lines: AuditLine[] = []
  /** Each line as it stands in the file, so that a change to a full log works out one new line and not all of them. */
  private readonly written: Buffer[] = []
  /** The file is there and couldn't be read: it is left for a person to look at. */
  private broken = false

  constructor(dir: string | null) {
    this.dir = dir
    this.file = dir === null ? null : join(dir, 'admin-log.json')
    if (this.file) this.load(this.file)
  }

  /** Throws when it can't be saved; the line then stands in memory only. */
  write(who: unknown, what: unknown, target?: unknown, detail?: unknown): AuditLine {
    const line = {
      at: Date.now(),
      who: text(who, 32) || '?',
      what: text(what, 60),
      target: text(target, 80),
      detail: text(detail, 200),
    }
    this.add(line, line)
    this.save()
    return line
  }

  save(): void {
    if (!this.dir || !this.file || this.broken) return
    mkdirSync(this.dir, { recursive: true })
    const [first = Buffer.alloc(0), ...more] = this.written
    const content = [BEGIN, first.subarray(BETWEEN.length), ...more, END]
    replaceFile(this.file, Buffer.concat(content), { suffix: '.part', mode: 0o600 })
  }

  /** Newest first. */
  recent(limit: unknown = 30, query: unknown = ''): AuditLine[] {
    const sought = text(query).trim().toLowerCase()
    const most = wholeNumber(limit, 1, MOST_SHOWN, 30)
    const found: AuditLine[] = []
    for (let at = this.lines.length - 1; at >= 0 && found.length < most; at--) {
      const line = this.lines[at]
      if (line && wordsOf(line).includes(sought)) found.push(line)
    }
    return found
  }

  private add(line: AuditLine, stored: unknown): void {
    this.lines.push(line)
    const written = JSON.stringify(stored, null, 2).replaceAll('\n', '\n    ')
    this.written.push(Buffer.from(BETWEEN + written))
    const tooMany = this.lines.length - KEEP
    if (tooMany <= 0) return
    this.lines.splice(0, tooMany)
    this.written.splice(0, tooMany)
  }

  private load(file: string): void {
    try {
      if (!isThere(file)) return
      const held: unknown = JSON.parse(readFileSync(file, 'utf8'))
      const { lines } = record(held)
      if (!Array.isArray(lines)) this.broken = !setAside(file, 'it holds no lines')
      for (const stored of list(lines)) this.add(readLine(stored), stored)
    } catch (fault) {
      this.broken = true
      console.error(`  Admin log: could not read ${file} — ${reasonOf(fault)}`)
    }
  }
}

function readLine(stored: unknown): AuditLine {
  const { at, who, what, target, detail } = record(stored)
  return {
    at: number(at) ?? 0,
    who: text(who),
    what: text(what),
    target: text(target),
    detail: text(detail),
  }
}

const wordsOf = ({ who, what, target, detail }: AuditLine) =>
  `${who} ${what} ${target} ${detail}`.toLowerCase()
