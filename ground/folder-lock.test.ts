import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { holdLock, lockFor, takeLock } from './folder-lock.ts'

const holds = (lock: string) =>
  `require('node:net').createServer().listen(${JSON.stringify(lock)}, () => console.log('holds'))`

// The second kind is a file, which any system but Windows can have.
test.each(['linux', 'darwin'] as const)(
  'as on %s, one process at a time holds a folder, and one that was killed is in nobody’s way',
  async (platform) => {
    const folder = mkdtempSync(join(tmpdir(), 'lock-'))
    const lock = lockFor(folder, 'games', platform)
    const other = spawn(process.execPath, ['-e', holds(lock)])
    await once(other.stdout, 'data')
    expect(await holdLock(lock, () => {})).toBeNull()
    other.kill('SIGKILL')
    await once(other, 'exit')

    const heard: string[] = []
    const held = await takeLock(lock, (word) => heard.push(word), '31337')
    expect(await takeLock(lock, () => {})).toBe('31337')
    expect(heard).toEqual(['show'])
    if (typeof held !== 'string') held.close()
    rmSync(folder, { recursive: true })
  },
)
