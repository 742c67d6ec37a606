import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { holdLine, lineFor, takeLine } from './line.ts'

const holds = (line: string) =>
  `require('node:net').createServer().listen(${JSON.stringify(line)}, () => console.log('holds'))`

// The second kind is a file, which any system but Windows can have.
test.each(['linux', 'darwin'] as const)(
  'as on %s, one process at a time holds a folder, and one that was killed is in nobody’s way',
  async (platform) => {
    const folder = mkdtempSync(join(tmpdir(), 'line-'))
    const line = lineFor(folder, 'games', platform)
    const other = spawn(process.execPath, ['-e', holds(line)])
    await once(other.stdout, 'data')
    expect(await holdLine(line, () => {})).toBeNull()
    other.kill('SIGKILL')
    await once(other, 'exit')

    const heard: string[] = []
    const held = await takeLine(line, (word) => heard.push(word), '31337')
    expect(await takeLine(line, () => {})).toBe('31337')
    expect(heard).toEqual(['show'])
    if (typeof held !== 'string') held.close()
    rmSync(folder, { recursive: true })
  },
)
