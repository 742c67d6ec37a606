// The pages that the server itself writes, as their visitors meet them.
import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { barriers } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'

/** A page whose seconds pass when the test says so. */
async function openAt(path: string): Promise<Page> {
  const page = await browser.open(`${server.url}/icon.svg`)
  await page.clock.install({ time: 0 })
  await page.clock.pauseAt(1)
  await page.goto(server.url + path)
  return page
}

test('whoever follows a dead link is taken back after five seconds, unless they do something', async () => {
  const page = await openAt('/nowhere')
  const timer = page.getByRole('status')
  expect(await timer.textContent()).toBe('Taking you back in 5…')
  await page.clock.runFor(4000)
  expect(await timer.textContent()).toBe('Taking you back in 1…')
  await page.keyboard.press('Shift')
  await page.clock.runFor(10_000)
  expect(await timer.textContent()).toBe('')
  await page.clock.resume()
  expect(await barriers(page)).toEqual([])

  await page.reload()
  await page.clock.runFor(5000)
  await page.waitForURL('**/icon.svg')

  const [opened] = await Promise.all([
    page.context().waitForEvent('page'),
    page.evaluate(`void open('/nowhere', '', 'noopener')`),
  ])
  await opened.getByRole('button', { name: 'Go to the games' }).click()
  await opened.waitForURL(`${server.url}/`)
})

test('a question goes ahead only when its answer is pressed, and a failure shows above it', async () => {
  const kit = await build({
    stdin: {
      contents: `export * from './dialog.ts'; export * from './toast.ts'`,
      resolveDir: 'ground/browser',
    },
    bundle: true,
    format: 'iife',
    globalName: 'kit',
    write: false,
  })
  const page = await openAt('/nowhere')
  await page.evaluate(kit.outputFiles[0]?.text ?? '')
  const answers: unknown[] = []
  await page.exposeFunction('answered', (answer: unknown) => answers.push(answer))
  const dialog = page.getByRole('dialog', { name: 'Take it down?' })
  const go = () => dialog.getByRole('button', { name: 'Take it down' }).click()
  for (const answer of [
    () => page.keyboard.press('Enter'),
    () => page.keyboard.press('Escape'),
    go,
  ]) {
    await page.evaluate(
      `void kit.ask({ title: 'Take it down?', action: 'Take it down', danger: true }).then(answered)`,
    )
    await dialog.waitFor()
    await page.evaluate(`kit.toast('That didn’t work.')`)
    const words = page.getByText('That didn’t work.')
    expect(await words.evaluate((line) => line.matches(':popover-open'))).toBe(true)
    await answer()
    await dialog.waitFor({ state: 'detached' })
  }
  await expect.poll(() => answers).toEqual([false, false, true])
  await page.clock.runFor(4000)
  await page.getByText('That didn’t work.').waitFor({ state: 'hidden' })
})
