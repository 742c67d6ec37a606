// The whole road of a purchase in a browser: from the shop over the processor's checkout to a membership, and out of
// it again. The processor takes no money, and stands where the browser would look for the real one.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ShopCatalog } from '../protocol/index.ts'
import { Shop } from '../service/shop/store.ts'
import { startPaddle } from '../tools/stand-ins/paddle.ts'
import { backToShop, barriers, openedCheckout } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { type Service, startService } from './relayed.ts'

const KEYS = { apiKey: 'pdl_key', webhookSecret: 'pdl_secret', clientToken: 'test_token' }
const PAYING = { QUORVELL_PAYMENTS: 'paddle' }

let paddle: Awaited<ReturnType<typeof startPaddle>>
let service: Service
let restarted: GameServer | undefined
let page: Page
beforeAll(async () => {
  const prices: Record<string, string> = {}
  paddle = await startPaddle({ ...KEYS, prices })
  service = await startService(undefined, {
    env: PAYING,
    member: { tier: 'free', address: ADDRESS },
    prepare(dir) {
      for (const { id, name, interval } of new Shop(dir).forSale()) {
        prices[id] = `pri_${name.split(' ')[0]}_${interval}`
      }
      const settings = JSON.stringify({ ...KEYS, prices, apiBase: paddle.url })
      writeFileSync(join(dir, 'paddle.json'), settings)
    },
  })
  paddle.service = service.url
  page = await openShop()
})
afterAll(async () => {
  await (restarted ?? service)?.stop()
  paddle?.close()
  removeData(service)
})

const ADDRESS = {
  name: 'Ada',
  line1: '1 Harbour Steps',
  line2: '',
  city: '',
  region: '',
  postcode: '',
  country: 'Kessary',
}

async function openShop(): Promise<Page> {
  const opened = await browser.open(`${service.url}/icon.svg`)
  const [name = '', value = ''] = service.cookie.split('=')
  await opened.context().addCookies([{ name, value, url: service.url }])
  await opened.context().route('https://*.paddle.com/**', async (route) => {
    const { pathname } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: paddle.url + pathname }) })
  })
  await opened.goto(`${service.url}/shop`)
  return opened
}

/** From the shop to the processor's own frame. Whoever has a membership reads first what becomes of it. */
async function subscribe(price: string, told = '') {
  await page.getByRole('button', { name: price }).click()
  if (told) {
    await page.getByRole('dialog').getByText(told).waitFor()
    await page.getByRole('button', { name: 'Change it' }).click()
  }
  await page.waitForURL('**/checkout?_ptxn=*')
  return openedCheckout(page)
}

const membership = async () => {
  const answer = await page.request.get(`${service.url}/api/shop`)
  const { account }: ShopCatalog = await answer.json()
  return account?.subscription ?? null
}

async function pay(price: string, told: string): Promise<void> {
  const checkout = await subscribe(price, told)
  await checkout.getByRole('button', { name: 'Pay', exact: true }).click()
  await checkout.getByText('Paid. Thank you!').waitFor()
}

test('a refused card and a closed window cost nothing, and a payment gives the membership', async () => {
  const checkout = await subscribe('Monthly — $4.99')
  await checkout.getByRole('button', { name: 'Pay with a refused card' }).click()
  await checkout.getByText('Your card was declined.').waitFor()
  await backToShop(page)
  await page.getByText('Signed in as Ada · Free Member').waitFor()
  expect(await page.getByText('You’ve paid for').count()).toBe(0)
  expect(paddle.told).toEqual([])

  const again = await subscribe('Monthly — $4.99')
  paddle.service = ''
  await again.getByRole('button', { name: 'Pay', exact: true }).click()
  await again.getByText('Paid. Thank you!').waitFor()
  await backToShop(page)
  await page.getByText('Signed in as Ada · Free Member').waitFor()
  // They are often back sooner than the processor's word, and shouldn't pay again.
  const waits = page.getByText('You’ve paid for Pro membership.')
  await waits.waitFor()
  await page.getByRole('button', { name: 'Monthly — $7.99' }).click()
  await expect.poll(() => waits.count()).toBe(2)
  paddle.service = service.url
  await paddle.pretend('repeat the last event')
  await page.getByText('Your membership: Pro, paid by the month.').waitFor()
  expect(await waits.count()).toBe(0)
})

test('it renews, and an upgrade takes its place for good', async () => {
  const before = await membership()
  await paddle.pretend('next period')
  expect(await membership()).toMatchObject({ tier: 'pro', via: before?.via })
  expect((await membership())?.since).not.toBe(before?.since)

  await pay('Yearly — $79.90', 'Elite begins today and takes the place of Pro.')
  await expect.poll(membership).toMatchObject({ tier: 'elite', interval: 'year' })
  await expect.poll(() => [...paddle.subscriptions.values()][0]?.cancels).toBe(true)
  await paddle.pretend('next period')
  expect(await membership()).toMatchObject({ tier: 'elite', status: 'active' })
})

test('a payment is heard of by a service that was just restarting', async () => {
  await page.goto(`${service.url}/shop`)
  const checkout = await subscribe('Monthly — $15.99', 'you have Elite again until then')
  const button = checkout.getByRole('button', { name: 'Pay', exact: true })
  await button.waitFor()
  await service.stop()
  await button.click()
  await checkout.getByText('Paid. Thank you!').waitFor()
  const { data, port } = service
  const accounts = { QUORVELL_ACCOUNTS: 'on', QUORVELL_ACCOUNTS_DIR: join(data, 'accounts') }
  restarted = await startServer({ data, port, env: { ...accounts, ...PAYING } })
  await expect.poll(membership).toMatchObject({ tier: 'ultimate' })
  expect((await page.request.post(`${service.url}/api/paddle/webhook`)).status()).toBe(400)
  expect(await paddle.pretend('sign the last event wrongly')).toBe(400)
})

test('members change their card at the processor, and cancel in the shop', async () => {
  await page.goto(service.url)
  await page.getByRole('button', { name: 'View profile' }).click()
  await page.getByRole('button', { name: 'Update payment method' }).click()
  const [portal] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', { name: 'Open Paddle’s billing page' }).click(),
  ])
  await portal.getByRole('button', { name: 'Change card' }).click()
  await portal.getByText('You pay with another card.').waitFor()

  await page.goto(`${service.url}/shop`)
  const cancel = async () => {
    await page.getByRole('button', { name: 'Cancel membership' }).click()
    await page.getByRole('button', { name: 'End it' }).click()
  }
  await paddle.pretend('drop the next call')
  await cancel()
  await page.getByText('We couldn’t reach our payment provider. Nothing has changed').waitFor()
  await cancel()
  await page.getByText('Your membership won’t renew.').waitFor()
  await page.getByRole('button', { name: 'Cancel membership' }).waitFor({ state: 'detached' })
  // The shop asks again by itself for a while, and may draw itself a moment before it says so again.
  await page.getByText('Your membership won’t renew.').waitFor()
  await page.getByText('Signed in as Ada · Ultimate').waitFor()
  expect([...paddle.subscriptions.values()].every(({ cancels }) => cancels)).toBe(true)

  await paddle.pretend('drop the next call')
  await page.getByRole('button', { name: 'Monthly — $4.99' }).click()
  await page.getByRole('button', { name: 'Change it' }).click()
  await page.getByText('That could not be started just now. Nothing was charged.').waitFor()
})

test('the checkout page says why there is no checkout, to everybody who can read it', async () => {
  const stopped = async (query: string, words: string) => {
    await page.goto(`${service.url}/checkout${query}`)
    await page.getByRole('heading', { name: words }).waitFor()
    expect(await barriers(page)).toEqual([])
  }
  await stopped('', 'Nothing to pay for')
  await stopped('?_ptxn=txn_a-b', 'That link looks wrong')
  await page.context().route('https://*.paddle.com/**', (route) => route.abort())
  await stopped('?_ptxn=txn_1', 'The checkout could not load')
})

/** The processor's pages are asked for, and a frame of another site may keep nothing. */
const EXPECTED = /paddle\.com|'sessionStorage'|status of 40[04]|ERR_(?:FAILED|CONNECTION_REFUSED)/

test('nothing else went wrong in any of the pages', () => {
  expect(browser.faults.filter((fault) => !EXPECTED.test(fault))).toEqual([])
})
