// What the page does for each letter that a GM types into a copy of the largest game. In processor time, so that what
// else the machine has to do doesn't count.
import { spawnSync } from 'node:child_process'
import type { Locator } from 'playwright-core'
import { editorKey } from '../ground/packs/editor-key.ts'
import { withEditorKey } from '../protocol/index.ts'
import { report } from '../tools/measure.ts'
import { startBrowser } from './browser.ts'
import { removeData, startServer } from './game-server.ts'

const LETTERS = [...'nine lanterns under the bridge']
/** After this the page has drawn a letter, and hasn't begun to check the game. */
const DRAWN_MS = 60
/** After this the game has taken in what was typed, and isn't checked yet. */
const TAKEN_IN_MS = 100
/** After this it has checked it, and drawn the sheet. */
const QUIET_MS = 1500

const built = spawnSync(process.execPath, [
  '-e',
  "import('./tools/prepare.mjs').then(({ build }) => build())",
])
if (built.status !== 0) throw new Error(String(built.stderr))

const server = await startServer()
const browser = await startBrowser()
const page = await browser.open(
  withEditorKey(`${server.url}/?edit-system=start`, editorKey(server.data)),
)
const largest = page.getByRole('listitem').filter({ hasText: 'SRD 5.2' })
await largest.getByRole('button', { name: 'Make a copy' }).click()
await page.getByText('Saved and working').waitFor()

const debug = await page.context().newCDPSession(page)
await debug.send('Performance.enable', { timeDomain: 'threadTicks' })
async function workSoFar(): Promise<number> {
  const { metrics } = await debug.send('Performance.getMetrics')
  return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN)
}

async function workWhile(act: () => Promise<void>): Promise<number> {
  const before = await workSoFar()
  await act()
  return (await workSoFar()) - before
}

const middle = (sorted: number[]) => sorted[Math.floor(sorted.length / 2)] ?? Number.NaN

async function press(letter: string): Promise<void> {
  await page.keyboard.press(letter === ' ' ? 'Space' : letter)
  await page.waitForTimeout(DRAWN_MS)
}

async function type(what: string, box: Locator): Promise<void> {
  await box.click()
  await page.waitForTimeout(QUIET_MS)
  const letters: number[] = []
  for (const letter of LETTERS) letters.push(await workWhile(() => press(letter)))
  const pauses: number[] = []
  for (const letter of LETTERS.slice(0, 10)) {
    await press(letter)
    pauses.push(await workWhile(() => page.waitForTimeout(TAKEN_IN_MS)))
  }
  for (const [each, sorted] of [
    [`a letter in ${what}`, letters.sort((a, b) => a - b)],
    ['taking it in at a pause', pauses.sort((a, b) => a - b)],
  ] as const) {
    report(each, middle(sorted), 16)
    report('the slowest of them', sorted.at(-1) ?? Number.NaN, 16)
  }
}

await type('the name of the game', page.getByLabel('Name', { exact: true }).first())
await type('a sum', page.getByLabel('How Armor Class is worked out'))
await page.getByRole('button', { name: '+ Add number' }).click()
await type('the name of a new number, whose key follows it', page.locator(':focus'))

for (const letter of LETTERS.slice(0, 12)) {
  await press(letter)
  await page.waitForTimeout(QUIET_MS)
}
const checks = await page.evaluate(() =>
  performance
    .getEntriesByType('resource')
    .filter(({ name }) => name.endsWith('/api/editor/check'))
    .map(({ duration }) => duration)
    .sort((a, b) => a - b),
)
report('a check, from the question to the answer', middle(checks), 100)

await browser.close()
await server.stop()
removeData(server)
