import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { MAX_BYTES, mask, startTrouble, type Trouble } from './trouble.ts'

let folder: string
let trouble: Trouble
beforeEach(() => {
  folder = join(mkdtempSync(join(tmpdir(), 'trouble-')), 'Quorvell')
  trouble = startTrouble(folder, '0.4.81', { name: 'Chromium', version: '156' })
})
afterEach(() => trouble.stop())

/** Without the time that each entry begins with. */
const written = () =>
  readFileSync(join(folder, 'trouble.log'), 'utf8').replace(/^\d{4}-[\d-]+T[\d:.]+Z {2}/gm, '')

test('an entry has its code, and the rest of a long one is indented', () => {
  trouble.note('QV-MAIN-THROW', `Error: no dice\r\n    at ${homedir()}/game.js:1\n`)
  const [start, ...rest] = written().split('\n')
  expect(start).toMatch(/^QV-START {2}Quorvell 0\.4\.81 on \w+ \S+ \(chromium 156\)$/)
  expect(rest).toEqual(['QV-MAIN-THROW  Error: no dice', '        at ~/game.js:1', ''])
  expect(mask(undefined)).toBe('')
})

test('a log that grew too long makes room for a new one', () => {
  writeFileSync(join(folder, 'trouble.log'), 'x'.repeat(MAX_BYTES))
  trouble.note('QV-WINDOW-HUNG', 'fits')
  trouble.note('QV-WINDOW-HUNG', 'begins anew')
  expect(written()).toBe('QV-WINDOW-HUNG  begins anew\n')
  expect(readFileSync(join(folder, 'trouble.log.old'), 'utf8')).toContain('fits')
})

test('a server’s end is on record, unless it was agreed', async () => {
  const ended = async (child: ChildProcess) => {
    trouble.watchServer(child)
    await once(child, 'close').catch(() => {})
  }
  const node = (script: string) => spawn(process.execPath, ['-e', script])
  for (const code of [0, 75, 1]) await ended(node(`process.exit(${code})`))
  await ended(node('process.kill(process.pid, "SIGKILL")'))
  await ended(node('console.error("no port")'))
  await ended(spawn(join(folder, 'nowhere')))
  expect(written().split('\n').slice(1)).toEqual([
    'QV-SERVER-GONE  the game server exited with code 1',
    'QV-SERVER-GONE  the game server exited with signal SIGKILL',
    'QV-SERVER-SAID  no port',
    expect.stringMatching(/^QV-SERVER-GONE {2}the game server could not start: spawn .* ENOENT$/),
    '',
  ])
})

test('what nobody caught is noted, and the app goes on', () => {
  const source = `
    const { startTrouble } = await import('${new URL('./trouble.ts', import.meta.url)}')
    startTrouble(${JSON.stringify(folder)})
    setTimeout(() => { throw new Error('no dice') })
    setTimeout(() => Promise.reject('no cards'), 5)
    setTimeout(() => process.exit(7), 50)`
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', source])
  return once(child, 'close').then(([code]) => {
    expect(code).toBe(7)
    expect(written()).toMatch(/\nQV-MAIN-THROW {2}Error: no dice\n {8}at /)
    expect(written()).toMatch(/\nQV-MAIN-REJECT {2}no cards\n$/)
  })
})

test('a log without a folder, or without room, stops nobody', () => {
  writeFileSync(join(folder, 'in the way'), '')
  for (const nowhere of [null, join(folder, 'in the way')]) {
    const silent = startTrouble(nowhere)
    silent.note('QV-MAIN-THROW', 'unheard')
    silent.stop()
    silent.stop()
  }
})
