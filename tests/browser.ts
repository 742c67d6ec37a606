// A real browser at the page, as players have it. Whatever goes wrong in it is kept.
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { type BrowserContextOptions, chromium, type FrameLocator, type Page } from 'playwright-core'
import { findChromium } from '../tools/chromium.mjs'

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

type PageOptions = BrowserContextOptions & {
  /** For the first time in this session of the browser: then the page opens with its splash. */
  greeted?: boolean
}

export interface Browser {
  open(address: string, options?: PageOptions): Promise<Page>
  /** Page errors, console errors and requests to anywhere else, of every page so far. */
  faults: string[]
  close(): Promise<void>
}

export async function startBrowser(): Promise<Browser> {
  const executablePath = findChromium()
  if (!executablePath) throw new Error('There is no Chromium on this machine.')
  const browser = await chromium.launch({ executablePath })
  const faults: string[] = []
  return {
    faults,
    async open(address, { greeted = false, ...options } = {}) {
      const context = await browser.newContext({
        viewport: { width: 1440, height: 900 },
        ...options,
      })
      if (!greeted) {
        await context.addInitScript("sessionStorage.setItem('quorvell:splash-seen', '1')")
      }
      const page = await context.newPage()
      const { origin } = new URL(address)
      page.on('pageerror', (fault) => faults.push(`page error: ${fault.message}`))
      page.on('console', (line) => {
        if (line.type() === 'error') faults.push(`console: ${line.text()}`)
      })
      page.on('request', (request) => {
        const url = new URL(request.url())
        if (url.protocol.startsWith('http') && url.origin !== origin) {
          faults.push(`request to ${url.origin}`)
        }
      })
      await page.goto(address)
      return page
    },
    close: () => browser.close(),
  }
}

/** Ada's page, at a game of her own that is called Salt. */
export async function hostSalt(browser: Browser, server: string, rules = 'SRD 5.2'): Promise<Page> {
  const page = await browser.open(`${server}/?host`)
  await page.getByLabel('Your name').fill('Ada')
  await page.getByLabel('Game name').fill('Salt')
  await page.getByLabel('Rules').selectOption(rules)
  await page.getByRole('button', { name: 'Start the game' }).click()
  await page.getByRole('heading', { name: 'Salt' }).waitFor()
  return page
}

/** The page of a friend who finds that game. */
export async function joinSalt(
  browser: Browser,
  gm: Page,
  name: string,
  options: PageOptions = {},
): Promise<Page> {
  const page = await browser.open(gm.url(), options)
  await page.getByLabel('Your name').fill(name)
  await page.getByRole('button', { name: 'Join Salt' }).press('Enter')
  await page.getByRole('heading', { name: 'Salt' }).waitFor()
  return page
}

const DRAWN = `new Promise((drawn) => {
  requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(drawn, 100)))
})`

/** The payment processor's own frame. A press that comes before it is on the screen reaches nobody. */
export async function openedCheckout(page: Page): Promise<FrameLocator> {
  const checkout = page.frameLocator('iframe[title="Checkout"]')
  // Until its page has come, there is an empty one in its place.
  await checkout.getByRole('button', { name: 'Pay', exact: true }).waitFor()
  await checkout.locator('body').evaluate(DRAWN)
  return checkout
}

/** Closes the checkout. Its frame may take the answer to that press along, so the page behind it is the answer. */
export async function backToShop(page: Page): Promise<void> {
  const close = page.frameLocator('iframe').getByRole('button', { name: 'Close' })
  void close.click().catch(() => {})
  await page.getByRole('link', { name: 'Back to the shop' }).click()
}

const RULES = {
  // A button that shows "+7 Stealth" is read out as "Roll Stealth".
  'label-content-name-mismatch': { enabled: false },
}

interface Violation {
  id: string
  impact: string
  nodes: { html: string }[]
}

/** What an accessibility check finds serious on a page, one line a place. */
export async function barriers(page: Page): Promise<string[]> {
  // Halfway through its arrival a card is pale, and counts as hard to read.
  await page.evaluate(`Promise.all(document.getAnimations()
    .filter((each) => Number.isFinite(each.effect.getComputedTiming().endTime))
    .map((each) => each.finished.catch(() => {})))`)
  // The page lets no script in from outside, so the check comes in through the debugger.
  await page.evaluate(AXE)
  const violations = await page.evaluate<Violation[]>(
    `axe.run({ rules: ${JSON.stringify(RULES)} }).then((found) => found.violations)`,
  )
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html.slice(0, 160)}`))
}
