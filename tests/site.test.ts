// The public pages of the service, as their visitors meet them.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { barriers } from './browser.ts'
import { removeData } from './game-server.ts'
import { browser } from './own-browser.ts'
import { type Service, startService } from './relayed.ts'

const WINDOWS =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/140.0 Safari/537.36'
const SETUP = 'Quorvell-Setup-0.0.0.8.exe'
const HEAVIEST = 150_000

let dist: string
let service: Service
beforeAll(async () => {
  dist = mkdtempSync(join(tmpdir(), 'dist-'))
  // Each file holds just its own name. The tests look at which file is offered, not at what is in
  // it.
  for (const name of [SETUP, 'Quorvell-0.0.0.8.deb']) writeFileSync(join(dist, name), name)
  service = await startService(undefined, { env: { QUORVELL_DIST: dist } })
})
afterAll(async () => {
  await service?.stop()
  removeData(service)
  rmSync(dist, { recursive: true, force: true })
})

/** But for the game's own page and the forum, which their scripts draw. */
async function publicPages(): Promise<string[]> {
  const sitemap = await (await fetch(`${service.url}/sitemap.xml`)).text()
  const pages = Array.from(sitemap.matchAll(/<loc>(.*)<\/loc>/g), ([, page = '']) => page)
  return pages.filter((page) => page !== '/' && !page.startsWith('/community'))
}

/** Counts what crosses the line for the page's first visits, but for their pictures. */
async function weigh(page: Page): Promise<() => number> {
  const line = await page.context().newCDPSession(page)
  const pictures = new Set<string>()
  let bytes = 0
  // The type is known when the response begins and the size only when it ends, so the request's id
  // ties the two together.
  line.on('Network.responseReceived', ({ requestId, type }) => {
    if (type === 'Image') pictures.add(requestId)
  })
  line.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    if (!pictures.has(requestId)) bytes += encodedDataLength
  })
  // Events come only after this, so the listeners are already in place.
  await line.send('Network.enable')
  // Otherwise the second page would get the styles and fonts that it shares with the first for
  // nothing, and seem lighter than it is to a newcomer.
  await line.send('Network.setCacheDisabled', { cacheDisabled: true })
  return () => {
    const weight = bytes
    bytes = 0
    return weight
  }
}

const AT_A_DESK = { colorScheme: 'dark', width: 1440, height: 900 } as const
const ON_A_PHONE = { colorScheme: 'light', width: 390, height: 800 } as const

test('every public page is light, fits, can be read in the dark and in daylight, and has no dead link', async () => {
  const links = new Set<string>()
  const page = await browser.open(`${service.url}/about`)
  const weight = await weigh(page)
  for (const path of await publicPages()) {
    await page.goto(service.url + path)
    // Fonts that are still loading would be missing from the weight, and could change the layout
    // after it was measured.
    await page.evaluate('document.fonts.ready')
    expect(weight(), path).toBeLessThan(HEAVIEST)
    for (const tag of ['description', 'og:title', 'og:image']) {
      // The description is marked by `name` and the others by `property`, so either will do.
      // Reading the attribute also fails when two elements match, which catches a tag that is
      // there twice.
      const found = page.locator(`meta:is([name="${tag}"], [property="${tag}"])`)
      expect(await found.getAttribute('content'), `${path} ${tag}`).toBeTruthy()
    }
    for (const { colorScheme, ...size } of [AT_A_DESK, ON_A_PHONE]) {
      await page.emulateMedia({ colorScheme })
      await page.setViewportSize(size)
      expect(await page.evaluate('document.documentElement.scrollWidth - innerWidth'), path).toBe(0)
      expect(await barriers(page), path).toEqual([])
    }
    // The browser gives each `href` as a whole address, so relative links are found as well. Links
    // to other sites are left out, and the set asks for a link only once however many pages have
    // it.
    const found = await page.evaluate<string[]>(
      `Array.from(document.links, ({ href }) => href).filter((each) => each.startsWith(origin))`,
    )
    for (const link of found) links.add(link)
  }
  for (const link of links) {
    // Redirects are followed, so a link that leads on to a working page passes.
    expect((await fetch(link, { method: 'HEAD' })).status, link).toBe(200)
  }
  expect(browser.faults).toEqual([])
})

test('who can run an installer gets it without a press, and a Mac that passes for Windows doesn’t', async () => {
  const context = { userAgent: WINDOWS }
  // A script added to a page runs from its next navigation on. The icon gives a page to add it to
  // before the download page is opened.
  const page = await browser.open(`${service.url}/icon.svg`, context)
  // Only on an encrypted line does a browser say more of itself.
  const passFor = (platform: string) =>
    page.addInitScript(
      `Object.defineProperty(navigator, 'userAgentData', { configurable: true, value: { platform: '${platform}' } })`,
    )
  await passFor('Windows')
  for (const path of ['/download', '/get']) {
    // The download may begin while the page is still loading, so the waiting has to start together
    // with the visit.
    const [download] = await Promise.all([
      page.waitForEvent('download'),
      page.goto(service.url + path),
    ])
    expect(download.suggestedFilename()).toBe(SETUP)
  }
  await page.getByText('Your download has started.').waitFor()
  await page.getByText('Run anyway').waitFor()
  expect(await barriers(page)).toEqual([])

  const downloads: string[] = []
  page.on('download', (download) => downloads.push(download.suggestedFilename()))
  // The earlier script still runs as well. Without `configurable`, defining the property a second
  // time would throw. The user agent goes on saying Windows, so only the platform gives the Mac
  // away.
  await passFor('macOS')
  await page.goto(`${service.url}/download`)
  await page.getByText('There is no Mac app yet.').waitFor()
  const ways = page.getByRole('banner').getByRole('link')
  expect(await ways.first().textContent()).toContain('Play in your browser')
  // Nothing can be waited for when nothing should happen, so a wrong download gets a moment to
  // begin.
  await page.waitForTimeout(300)
  expect(downloads).toEqual([])
})

test('an answer has an address of its own, and whoever finds none writes to a person', async () => {
  const page = await browser.open(`${service.url}/faq#forgot`)
  await page.getByText('We mail you a link').waitFor()
  // `%E0` alone is not valid UTF-8, and `decodeURIComponent` throws on it. The form further down
  // has to work all the same.
  await page.goto(`${service.url}/faq#%E0`)
  await page.getByLabel('Your email address').fill('ann@example.org')
  const words = page.getByLabel('What happened?')
  const send = page.getByRole('button', { name: 'Send' })
  // Ten spaces have a length but say nothing, so they must be turned down like an empty message.
  await words.fill(' '.repeat(10))
  await send.click()
  await page.getByText('Tell us a bit more about what happened.').waitFor()
  await words.fill('The lantern went out.')
  await page.context().setOffline(true)
  await send.click()
  await page.getByText('That didn’t send — check your connection and try again.').waitFor()
  await page.context().setOffline(false)
  // Nothing is typed again here, so the words must have outlived the failed attempt.
  await send.click()
  await page.getByText(/^Thank you — we have it as \S+, and will reply by email\.$/).waitFor()
  expect(await words.inputValue()).toBe('')
  // With the field empty and the button off, the same message can't go out twice.
  expect(await send.isDisabled()).toBe(true)
})
