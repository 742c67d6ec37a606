import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { whenFree } from '../../ground/files/held.ts'
import { makeOwnFolder } from '../../ground/files/own-folder.ts'
import { lockFor, takeLock, type Word } from '../../ground/folder-lock.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { giveUp, portTaken } from './give-up.ts'

/** In bytes. */
const SMALL_GAME = 64 * 1024

/**
 * A game at home that can't be kept must not seem to be: its server stops before anybody sits down. The public service
 * has more to do than that, and only says so.
 */
export async function requireWritable(folder: string, isService: boolean): Promise<void> {
  try {
    makeOwnFolder(folder)
    // Tried, because permissions alone don't tell. A full disk may still take an empty file or folder.
    const trial = join(folder, `.writable-${process.pid}`)
    try {
      writeFileSync(trial, Buffer.alloc(SMALL_GAME))
    } finally {
      // A virus scanner that holds it says nothing against the folder, and keeps nobody waiting.
      whenFree(() => rmSync(trial, { force: true })).catch(() => {})
    }
  } catch {
    const problem = `Games can’t be saved in ${folder}: make room there, make that folder writable, or name another one in QUORVELL_DATA.`
    if (isService) console.error(`  ${problem}`)
    else await giveUp(problem)
  }
}

/** Stops the server as SIGTERM does, which Windows sends to no program. */
function hear(word: Word): void {
  if (word === 'close') process.emit('SIGTERM')
}

/** Of two servers on one folder, each would write over what was done at the other. So the second says where to go. */
export async function requireAlone(
  what: 'games' | 'accounts',
  folder: string,
  port: number,
): Promise<void> {
  try {
    const other = await takeLock(lockFor(folder, what), hear, String(port))
    if (typeof other !== 'string') return
    if (other === String(port)) await portTaken(port)
    await giveUp(
      `The ${what} in ${folder} are already open on another server${other && `, at http://localhost:${other}`}.`,
      'Use that one, or stop it. A second server needs a folder of its own, named in QUORVELL_DATA.',
    )
  } catch (fault) {
    console.error(`  Nothing keeps a second server away from ${folder}: ${reasonOf(fault)}`)
  }
}
