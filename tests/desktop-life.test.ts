// The app as the system sees it: started twice, told to end, started anew.
import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { findChromium } from '../tools/chromium.mjs'

let folder: string
let running: ChildProcess[]

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'quorvell-life-'))
  running = []
})

// Runs after a failed test too, so no copy outlives its test. SIGKILL can't be caught, and killing
// a child that has already ended does nothing. The retries help when the folder is still busy
// while the killed processes go.
afterEach(() => {
  for (const child of running) child.kill('SIGKILL')
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 })
})

function start(env: Record<string, string> = {}) {
  // Both display variables are taken out here, so the child sees no screen even when the tests run
  // on a desktop.
  const { DISPLAY, WAYLAND_DISPLAY, ...rest } = process.env
  // Later entries win: a CHROMIUM already set in the environment beats the one that was found, and
  // the test's own folder beats any inherited XDG_CONFIG_HOME.
  const child = spawn(process.execPath, ['--import', 'tsx', 'desktop/shell/fixtures/app.ts'], {
    env: { CHROMIUM: findChromium() ?? '', ...rest, XDG_CONFIG_HOME: folder, ...env },
  })
  running.push(child)
  let printed = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', (text) => {
      printed += text
    })
  }
  // The code is null when a signal ended the process. The 0 expected after SIGTERM therefore shows
  // that the app caught the signal and left by itself.
  const ended = new Promise<number | null>((resolve) => child.on('exit', resolve))
  /** With every copy that it started. */
  const allEnded = new Promise((resolve) => child.on('close', resolve))
  // Before anything is printed this gives [''], not an empty list.
  return { child, ended, allEnded, said: () => printed.trim().split('\n') }
}

const until = <Value>(value: () => Value) => expect.poll(value, { timeout: 20_000 })

test('a second start is told to the first, which ends as gently by a signal as by its window', async () => {
  const first = start()
  await until(first.said).toEqual(['open'])
  const second = start()
  expect(await second.ended).toBe(0)
  await until(first.said).toEqual(['open', 'second start'])
  first.child.kill('SIGTERM')
  expect(await first.ended).toBe(0)
  expect(first.said()).toEqual(['open', 'second start', 'session ends', 'quits'])
})

test('what the pages stored goes with the app when it is told to forget it', async () => {
  const app = start({ AFTER: 'forget' })
  expect(await app.ended).toBe(0)
  expect(app.said()).toEqual(['open', 'quits'])
  expect(existsSync(join(folder, 'Quorvell', 'Local Storage'))).toBe(false)
})

test('a relaunch begins when the old copy has ended', async () => {
  const app = start({ AFTER: 'relaunch' })
  expect(await app.ended).toBe(0)
  await until(app.said).toEqual(['open', 'quits', 'open'])
  // This start reaches the relaunched copy, whose output still arrives through the pipes it
  // inherited from the first. Those pipes close when the last holder ends, so the full list is
  // compared after allEnded.
  expect(await start().ended).toBe(0)
  await app.allEnded
  expect(app.said()).toEqual(['open', 'quits', 'open', 'second start', 'quits'])
})
