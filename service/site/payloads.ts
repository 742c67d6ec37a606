import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { text } from '../../ground/input/read.ts'
import { unpack } from '../../ground/payload.ts'
import { fileFacts } from './file-facts.ts'
import { newestFile, type Published } from './newest-file.ts'

const PAYLOAD = /^quorvell-(\d+\.\d+\.\d+)\.payload$/

/** An update that an installed app applies by itself. */
export interface Payload extends Published {
  /** The oldest installed program that can run it. */
  shell: string
}

/** None also when the newest one is damaged: an older one in its place would be no update. */
export function findPayload(folder: string): Payload | null {
  const found = newestFile(join(folder, 'payloads'), PAYLOAD)
  const shell = found && neededShell(found.file)
  return found && shell ? { ...found, shell } : null
}

/** Null for a file that no app could unpack. */
const neededShell = fileFacts((path): string | null => {
  const bytes = readFileSync(path)
  try {
    return text(unpack(bytes).header.shell) || '0.0.0'
  } catch {
    return null
  }
})

export function payloadAddress({ name }: Pick<Payload, 'name'>): string {
  return `/download/payload/${encodeURIComponent(name)}`
}
