// The forum as people see it: somebody who only reads, a member who writes, and the team.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { barriers } from './browser.ts'
import { removeData } from './game-server.ts'
import { browser } from './own-browser.ts'
import { type Service, signIn, startService } from './relayed.ts'

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true }
const TIDES = 'A tide table for the Salt Coast'

/** One pixel that changes its colour, as a GIF. */
const MOVING = Buffer.from(
  `47494638396101000100800000168070e08a3c21ff0b4e45545343415045322e300301000000${['44', '4c']
    .map((colour) => `21f90400320000002c0000000001000100000202${colour}0100`)
    .join('')}3b`,
  'hex',
)

let service: Service
let tides: string

beforeAll(async () => {
  service = await startService(undefined, {
    member: { admin: true },
    others: [{ id: 'ben', username: 'Ben', tier: 'free' }],
  })
  const request = { kind: 'module', licence: 'publisher', link: 'https://tides.example/table' }
  const response = await fetch(`${service.url}/api/community/thread`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Cookie: service.cookie },
    body: JSON.stringify({ board: 'requests', title: TIDES, body: 'Six **maps**.', request }),
  })
  tides = `/community/t/${Object(await response.json()).id}`
})
afterAll(async () => {
  await service?.stop()
  removeData(service)
})

async function open(path: string, cookie?: string, options: object = {}): Promise<Page> {
  const page = await browser.open(`${service.url}/icon.svg`, options)
  const [name = '', value = ''] = cookie?.split('=') ?? []
  if (cookie) await page.context().addCookies([{ name, value, url: service.url }])
  await page.goto(service.url + path)
  return page
}

async function expectFit(page: Page): Promise<void> {
  expect(await page.evaluate('document.documentElement.scrollWidth - innerWidth')).toBe(0)
  expect(await barriers(page)).toEqual([])
}

test.each([
  ['at a desk', {}],
  ['on a phone', PHONE],
])('everybody reads %s, and is asked to sign up before they write', async (_, options) => {
  const page = await open('/community', undefined, options)
  await page.getByText('Reading is open to everybody.').waitFor()
  await expectFit(page)
  await page.getByRole('link', { name: 'Vote for the ones you want' }).click()
  await page.getByRole('heading', { name: 'Shop requests' }).waitFor()
  await expectFit(page)
  expect(await page.getByRole('button', { name: '▲ Vote' }).isDisabled()).toBe(true)
  await page.getByRole('link', { name: TIDES }).click()
  await page.waitForURL(`**${tides}`)
  // So the first links were written that people shared.
  await page.goto(`${service.url}/community/#${tides.slice('/community'.length)}`)
  await page.waitForURL(`**${tides}`)
  await page.getByText('Sign in to reply.').waitFor()
  await expectFit(page)
  expect(await page.getByRole('article').getByRole('button').allTextContents()).toEqual(['Ada'])
  await page.getByRole('link', { name: 'Shop requests' }).click()
  await page.getByRole('button', { name: 'Newest' }).click()
  await page.waitForURL('**/community/shop-requests?sort=new')
  await page.getByRole('button', { name: 'Ask for something' }).click()
  await page.waitForURL(`${service.url}/sign-up?from=%2Fcommunity%2Fshop-requests%3Fsort%3Dnew`)
})

test('a member starts a thread, answers with every mark, and has a face there', async () => {
  const page = await open('/community/general', await signIn(service.url, 'ben'))
  await page.getByRole('button', { name: 'New thread' }).click()
  await page.getByLabel('Title').fill('<b>Soup</b>')
  await page.getByLabel('What’s on your mind?').fill('What did your table *eat*?')
  await expectFit(page)
  await page.getByRole('button', { name: 'Post', exact: true }).click()
  await page.getByRole('heading', { name: '<b>Soup</b>' }).waitFor()

  const reply = page.getByLabel('Your reply')
  const mark = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const type = async (words: string) => {
    await reply.press('Control+End')
    await page.keyboard.type(words)
  }
  await reply.click()
  for (const name of ['Bold', 'Italic', 'Code']) {
    await mark(name)
    await type(' ')
  }
  await mark('Link')
  await page.getByLabel('Link address').fill('ftp://soup.example')
  await page.keyboard.press('Enter')
  await page.getByText('Links have to be http or https addresses.').waitFor()
  await page.getByLabel('Link address').fill('soup.example')
  await page.keyboard.press('Enter')
  for (const name of ['List', 'Quote']) {
    await type('\n\nsalt')
    await mark(name)
  }
  await mark('Preview')
  const drawn =
    '<p><strong>bold</strong> <em>italic</em> <code>code</code> ' +
    '<a href="https://soup.example" target="_blank" rel="nofollow noopener ugc">link text</a></p>' +
    '<ul><li>salt</li></ul><blockquote>salt</blockquote>'
  const proseOf = (place: ReturnType<typeof page.locator>) => place.locator('.prose').innerHTML()
  expect(await proseOf(page.locator('.preview'))).toBe(drawn)
  await page.getByRole('button', { name: 'Reply' }).click()
  await page.getByRole('heading', { name: '1 reply' }).waitFor()
  const answer = page.getByRole('article').nth(1)
  expect(await proseOf(answer)).toBe(drawn)
  expect(await reply.inputValue()).toBe('')

  // What is half written stays while another post is changed.
  await reply.fill('And then')
  await answer.getByRole('button', { name: 'Edit' }).click()
  await answer.getByLabel('Your post').fill('Soup.')
  await answer.getByRole('button', { name: 'Save' }).click()
  await answer.getByText('· edited').waitFor()
  expect(await reply.inputValue()).toBe('And then')
  await answer.getByRole('button', { name: 'Take it down' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Take it down' }).click()
  await page.getByText('This reply was removed.').waitFor()

  await page.goto(service.url + tides)
  await page.getByRole('button', { name: 'Vote' }).click()
  await page.getByRole('button', { name: 'Voted', pressed: true }).waitFor()
  await page.getByRole('button', { name: 'Report' }).click()
  await page.keyboard.type('It floods.')
  await page.getByRole('button', { name: 'Send report' }).click()
  await page.getByText('Thanks — the team will look at it.').waitFor()
  await page.getByRole('button', { name: 'Ada' }).click()
  await page.getByText('1 post', { exact: true }).waitFor()
  await expectFit(page)

  await page.goto(`${service.url}/community`)
  await page.getByText('Your forum profile').click()
  const choose = async (name: string, buffer: Buffer) => {
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), mark(name)])
    await chooser.setFiles({ name: 'me.gif', mimeType: 'image/gif', buffer })
  }
  await choose('Add a picture', Buffer.alloc(256 * 1024 + 1))
  await page.getByText('That picture is 256 KB. The limit is 256 KB').waitFor()
  await choose('Add a picture', MOVING)
  await page.getByText('Picture updated.').waitFor()
  await choose('Add a banner', MOVING)
  await page.getByText('Banner updated.').waitFor()
  await page.getByLabel('Your status').fill('Hungry')
  await page.keyboard.press('Enter')
  await page.getByText('Status saved.').waitFor()
  await expectFit(page)

  // A moving banner can be stopped, and stands still from the start for whoever asked for that.
  await page.getByRole('button', { name: 'Pause this banner' }).click()
  await page.locator('.strip canvas').waitFor()
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.getByRole('link', { name: 'Anything Quorvell' }).click()
  await page.getByRole('button', { name: 'New thread' }).click()
  await page.getByText('Free Members can start one thread a day').waitFor()
  expect(await page.getByRole('button', { name: 'Post', exact: true }).isDisabled()).toBe(true)
  await page.getByRole('link', { name: 'Soup' }).click()
  await page.getByText('Hungry').waitFor()
  await page.getByRole('button', { name: 'Play this banner' }).click()
  await page.locator('.strip img').waitFor()
})

test('the team keeps a thread in order from a phone', async () => {
  const page = await open(tides, service.cookie, PHONE)
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await page.getByLabel('Your reply').fill('Rude words')
  await press('Reply')
  const reply = page.getByRole('article').nth(1)
  await reply.getByRole('button', { name: 'Remove' }).click()
  await page.keyboard.press('Escape')
  await reply.getByRole('button', { name: 'Remove' }).click()
  await press('Remove it')
  await reply.getByText('· removed').waitFor()
  await expectFit(page)
  const reader = await open(tides)
  await reader.getByText('This reply was removed.').waitFor()
  expect(await reader.getByText('Rude words').count()).toBe(0)
  await press('Restore')
  await reply.getByRole('button', { name: 'Remove' }).waitFor()

  await press('Pin')
  await press('Unpin')
  await press('Close')
  await page.getByText('This thread is locked.').waitFor()
  await page.getByLabel('Status').selectOption('Declined')
  await page.getByLabel('A note everybody sees').fill('The sea said no.')
  await press('Answer the request')
  await page.getByText('From the team: The sea said no.').waitFor()
  expect(await page.getByRole('button', { name: 'Voted' }).isDisabled()).toBe(true)

  await page.goto(`${service.url}/community/general`)
  await page.getByRole('link', { name: 'Soup' }).click()
  await page.getByRole('button', { name: 'Ben' }).first().click()
  await press('Take down the banner')
  await page.keyboard.type('It shows somebody else’s soup.')
  await expectFit(page)
  await press('Take it down')
  await page.locator('.strip').first().waitFor({ state: 'detached' })
  expect(await page.locator('.face').count()).toBeGreaterThan(0)
})

test('whoever works with the keyboard stays where they were, whatever is drawn anew', async () => {
  const page = await open('/community/announcements', service.cookie)
  await page.getByRole('button', { name: 'New thread' }).click()
  await page.getByLabel('Title').fill('Salt')
  await page.getByLabel('What’s on your mind?').fill('It’s dear.')
  await page.getByRole('button', { name: 'Post', exact: true }).press('Enter')
  const focused = (words: string) =>
    expect.poll(() => page.evaluate('document.activeElement.textContent')).toBe(words)
  /** Presses what has the focus, or a button by its name. */
  const press = async (name: string, then: string) => {
    await page.getByRole('button', { name, exact: true }).first().press('Enter')
    await focused(then)
  }
  await page.getByLabel('Your reply').fill('Very.')
  await press('Reply', 'Reply')
  await press('Pin', 'Unpin')
  await press('Close', 'Unlock')
  await press('Unlock', 'Close')
  await press('Edit', 'It’s dear.')
  await press('Save', 'Edit')
  await press('Ada', 'Ada')
  await press('✕', 'Ada')
  const reply = page.getByRole('article').nth(1)
  await reply.getByRole('button', { name: 'Remove' }).press('Enter')
  await press('Remove it', 'Restore')
})

test('a lost line loses no words', async () => {
  const page = await open('/community/announcements', service.cookie)
  await page.getByRole('button', { name: 'New thread' }).click()
  await page.getByLabel('Title').fill('Soup again')
  await page.getByLabel('What’s on your mind?').fill('It’s good soup.')
  const sending = async (name: string, place: string, words: string) => {
    await page.context().setOffline(true)
    await page.getByRole('button', { name, exact: true }).click()
    await page.getByText('Quorvell can’t be reached.').waitFor()
    expect(await page.getByLabel(place).inputValue()).toBe(words)
    await page.context().setOffline(false)
    await page.getByRole('button', { name, exact: true }).click()
  }
  await sending('Post', 'What’s on your mind?', 'It’s good soup.')
  await page.getByRole('heading', { name: 'Soup again' }).waitFor()
  await page.getByLabel('Your reply').fill('And bread.')
  await sending('Reply', 'Your reply', 'And bread.')
  await page.getByRole('heading', { name: '1 reply' }).waitFor()

  // What happens to the rest of the page meanwhile takes nothing away either.
  await page.getByLabel('Your reply').fill('And butter.')
  await page.context().setOffline(true)
  await page.getByRole('button', { name: 'Pin' }).click()
  await page.getByRole('status').getByText('Quorvell can’t be reached.').waitFor()
  expect(await page.getByLabel('Your reply').inputValue()).toBe('And butter.')
})

test('nothing that somebody wrote runs, and no link of theirs leads anywhere but to a page', async () => {
  const page = await open('/icon.svg', service.cookie)
  const markup = '<img src="x" onerror="hacked()"><script>hacked()</script>'
  const code = 'javascript:hacked()'
  await page.route('**/api/community/thread/*', async (route) => {
    const thread = Object(await (await route.fetch()).json())
    const words = { name: markup, tierName: markup, tags: [markup], status: markup }
    const author = { ...thread.author, ...words }
    const request = { ...thread.request, link: code, staffNote: markup, statusName: markup }
    const body = `${markup}\n\n[a](${code}) [b](data:text/html,${markup}) **${markup}**`
    await route.fulfill({ json: { ...thread, title: markup, author, request, body } })
  })
  await page.goto(service.url + tides)
  await page.getByRole('heading', { name: markup }).waitFor()
  expect(await page.locator('main :is(script, [onerror], [src="x"])').count()).toBe(0)
  const schemes = 'Array.from(document.links, (link) => link.protocol)'
  expect(new Set(await page.evaluate<string[]>(schemes))).toEqual(new Set(['http:']))
})

test('nothing went wrong in any of the pages', () => {
  // Browsers note every refusal, and every request that finds no line.
  const expected = /status of 40\d|ERR_INTERNET_DISCONNECTED/
  expect(browser.faults.filter((fault) => !expected.test(fault))).toEqual([])
})
