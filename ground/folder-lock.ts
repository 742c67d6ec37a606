// A lock (mutex) on a folder, which one process at a time holds and by which the next one reaches it. It ends with the
// process, so that no crash leaves anything in the way.
import { rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Milliseconds } from '../protocol/index.ts'
import { makeOwnFolder } from './files/own-folder.ts'

/** Whoever is told to `show` comes forward, or says where it is; whoever is told to `close` hangs up by ending. */
export type Word = 'show' | 'close'

const PATIENCE_MS: Milliseconds = 3000

/** Several processes may stand on one folder, each as something else. */
export function lockFor(folder: string, as: string, platform = process.platform): string {
  makeOwnFolder(folder)
  // On Windows they are larger than a number can hold.
  const { dev, ino } = statSync(folder, { bigint: true })
  const name = `quorvell-${as}-${dev}-${ino}`
  if (platform === 'win32') return `\\\\.\\pipe\\${name}`
  return platform === 'linux' ? `\0${name}` : join(tmpdir(), name)
}

/**
 * Answers the lock, to be closed for the next one. Where another process has it, that one is told to `show`, and the
 * answer is its `where`.
 */
export async function takeLock(
  lock: string,
  heard: (word: Word) => void,
  where = '',
): Promise<Server | string> {
  for (;;) {
    const other = await callHolder(lock, 'show', PATIENCE_MS)
    if (other !== null) return other
    const server = await holdLock(lock, heard, where)
    // Else another one has just been quicker.
    if (server) return server
  }
}

/** Null while another process has it. */
export function holdLock(
  lock: string,
  heard: (word: Word) => void,
  where = '',
): Promise<Server | null> {
  const server = createServer((caller) => {
    caller.on('error', () => {})
    caller.once('data', (said) => {
      const word = String(said)
      // Elsewhere anybody at this computer could say so.
      if (word === 'close' && process.platform === 'win32') return heard('close')
      caller.end(where)
      if (word === 'show') heard('show')
    })
  })
  return new Promise((resolve, reject) => {
    server.once('error', (fault: NodeJS.ErrnoException) => {
      if (fault.code === 'EADDRINUSE') resolve(null)
      else reject(fault)
    })
    server.listen(lock, () => resolve(server))
  })
}

/** Tells whoever has the lock, and answers their `where` once they hang up; null when nobody has it. */
export function callHolder(
  lock: string,
  word: Word,
  patience: Milliseconds,
): Promise<string | null> {
  return new Promise((resolve) => {
    let said: string | null = null
    const caller = connect(lock)
      .on('connect', () => {
        said = ''
        caller.write(word)
      })
      .on('data', (part) => {
        said += String(part)
      })
      .on('error', ({ code }: NodeJS.ErrnoException) => {
        // On a Mac it is a file, which a crash does leave behind.
        if (code === 'ECONNREFUSED' && !lock.startsWith('\0')) rmSync(lock, { force: true })
      })
      .on('close', () => resolve(said))
    setTimeout(() => caller.destroy(), patience).unref()
  })
}
