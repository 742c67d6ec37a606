// The container in which an update travels: every script and data file of the app, without the program that draws
// its windows, in one gzip stream. A line with the kind, a line with the header's length, the header as JSON, then
// the files end to end. Each file has a hash of its own, because only that can tell later whether an unpacked
// folder is still whole: after a power cut it may have all the right names and some of the wrong bytes.
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { gunzipSync, gzipSync } from 'node:zlib'
import { inAMoment, isHeld, whenFree } from './files/held.ts'
import { inside } from './files/inside.ts'
import { isRecord, record, text, type Untrusted } from './input/read.ts'
import { reasonOf } from './input/reason.ts'

type Bytes = number

export const MAGIC = 'quorvell-payload/1'
/** An update takes a few of them. Whatever comes near is a mistake, or an attack. */
export const MAX_UNPACKED: Bytes = 64 * 1024 * 1024
const MAX_HEADER: Bytes = 4 * 1024 * 1024
const LINE_FEED = 10
/** The header as it came, in the root of an unpacked folder. */
const HEADER_FILE = 'payload.json'

export interface PayloadFile {
  /** Relative, with "/" between its parts. */
  path: string
  bytes: Uint8Array
}

export interface NewPayload {
  format: typeof MAGIC
  version: string
  /** The oldest installed program that it runs on. */
  shell: string
  builtAt: string
  files: { path: string; bytes: Bytes; sha256: string }[]
}

/** As read from a file: of its members only the list of files has been looked at. */
export type PayloadHeader = Untrusted & { files: unknown[] }

interface Described {
  version?: string | undefined
  shell?: string | undefined
  /** Signs the header, before it is written into the container. */
  sign?: (header: NewPayload) => void
}

export function pack(
  files: readonly PayloadFile[],
  { version = '0.0.0', shell = '0.0.0', sign }: Described = {},
): { bytes: Buffer; header: NewPayload } {
  const unsafe = files.find(({ path }) => !safePath(path))
  if (unsafe) throw new Error(`a payload cannot contain "${unsafe.path}"`)
  const header: NewPayload = {
    format: MAGIC,
    version,
    shell,
    builtAt: new Date().toISOString(),
    files: files.map(({ path, bytes }) => ({ path, bytes: bytes.length, sha256: sha256(bytes) })),
  }
  sign?.(header)
  const described = Buffer.from(JSON.stringify(header))
  const start = Buffer.from(`${MAGIC}\n${described.length}\n`)
  const whole = Buffer.concat([start, described, ...files.map(({ bytes }) => bytes)])
  return { bytes: gzipSync(whole, { level: 9 }), header }
}

/** Every file checked, or an error that says in a sentence what is wrong; never a part of it. */
export function unpack(gzipped: Uint8Array): { header: PayloadHeader; files: PayloadFile[] } {
  const bytes = gunzip(gzipped)
  const kindEnd = bytes.indexOf(LINE_FEED)
  const lengthEnd = kindEnd < 0 ? -1 : bytes.indexOf(LINE_FEED, kindEnd + 1)
  if (lengthEnd < 0) throw new Error('that file is not a payload')
  if (!bytes.subarray(0, kindEnd).equals(Buffer.from(MAGIC))) {
    throw new Error(
      'that file is not a Quorvell payload, or is a newer kind this version cannot read',
    )
  }
  const length = Number(bytes.toString('utf8', kindEnd + 1, lengthEnd))
  const filesStart = lengthEnd + 1 + length
  const header = readHeader(bytes.subarray(lengthEnd + 1, filesStart), length)

  let cursor = filesStart
  const files = header.files.map((entry) => {
    const { path, bytes: size, sha256: expected } = record(entry)
    if (!safePath(path)) {
      throw new Error(`that payload wants to write "${text(path)}", which is not allowed`)
    }
    if (!isSize(size) || cursor + size > bytes.length) {
      throw new Error(`that payload is truncated at "${path}"`)
    }
    const content = bytes.subarray(cursor, cursor + size)
    if (sha256(content) !== expected) throw new Error(`"${path}" in that payload is damaged`)
    cursor += size
    return { path, bytes: content }
  })
  return { header, files }
}

/**
 * Unpacks into a folder that isn't there yet. It gets its name last, so a version that was cut short has none, and
 * nobody reads it.
 */
export async function unpackTo(gzipped: Uint8Array, folder: string): Promise<PayloadHeader> {
  const { header, files } = unpack(gzipped)
  if (existsSync(folder)) throw new Error(`${folder} is already there`)
  const unfinished = `${folder}.part`
  rmSync(unfinished, { recursive: true, force: true })
  mkdirSync(unfinished, { recursive: true })
  for (const { path, bytes } of files) {
    if (!inside(unfinished, path)) {
      throw new Error(`that payload tried to write outside its folder ("${path}")`)
    }
    const target = join(unfinished, path)
    mkdirSync(dirname(target), { recursive: true })
    writeFileSync(target, bytes)
  }
  writeFileSync(join(unfinished, HEADER_FILE), JSON.stringify(header, null, 1))
  // A virus scanner looks at what has just been written.
  await whenFree(() => renameSync(unfinished, folder))
  return header
}

/**
 * Whether an unpacked folder still holds what its header says. Files that the header doesn't name may lie there. Nobody
 * knows while another program has one of them: then it is `held`.
 */
export function verifyFolder(
  folder: string,
): { ok: true; header: PayloadHeader } | { ok: false; error: string; held?: boolean } {
  const unread = (fault: unknown, error: string) =>
    ({ ok: false, error, ...(isHeld(fault) && { held: true }) }) as const
  let header: unknown
  try {
    header = JSON.parse(inAMoment(() => readFileSync(join(folder, HEADER_FILE), 'utf8')))
  } catch (fault) {
    return unread(fault, `no ${HEADER_FILE}`)
  }
  if (!isHeader(header) || header.format !== MAGIC) {
    return { ok: false, error: 'not a payload folder' }
  }
  for (const entry of header.files) {
    const { path, sha256: expected } = record(entry)
    if (!safePath(path)) return { ok: false, error: `bad path "${text(path)}"` }
    let bytes: Buffer
    try {
      bytes = inAMoment(() => readFileSync(join(folder, path)))
    } catch (fault) {
      return unread(fault, `${path} is missing`)
    }
    if (sha256(bytes) !== expected) return { ok: false, error: `${path} is damaged` }
  }
  return { ok: true, header }
}

/** Plain names joined by "/": nothing that climbs, and nothing that one system reads differently from another. */
export function safePath(path: unknown): path is string {
  return (
    typeof path === 'string' &&
    path.split('/').every((part) => /^[A-Za-z0-9._-]+$/.test(part) && part !== '..')
  )
}

export function sha256(bytes: Uint8Array): string {
  return createHash('sha256').update(bytes).digest('hex')
}

function gunzip(gzipped: Uint8Array): Buffer {
  try {
    return gunzipSync(gzipped, { maxOutputLength: MAX_UNPACKED })
  } catch (fault) {
    throw new Error(`that file is not a readable payload (${reasonOf(fault)})`)
  }
}

function readHeader(bytes: Buffer, length: number): PayloadHeader {
  let header: unknown
  try {
    if (length < 1 || length > MAX_HEADER || bytes.length !== length) throw new Error()
    header = JSON.parse(bytes.toString('utf8'))
  } catch {
    throw new Error('that payload’s header is not readable')
  }
  if (!isHeader(header)) throw new Error('that payload lists no files')
  return header
}

function isHeader(value: unknown): value is PayloadHeader {
  return isRecord(value) && Array.isArray(value.files)
}

function isSize(value: unknown): value is Bytes {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0
}
