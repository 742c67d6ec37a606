// Somebody buys something, and has it at their table. No money changes hands here.
import { get } from 'node:http'
import { text } from 'node:stream/consumers'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Shop } from '../service/shop/store.ts'
import { barriers } from './browser.ts'
import { removeData } from './game-server.ts'
import { browser } from './own-browser.ts'
import { type Service, signIn, startService } from './relayed.ts'

const BEASTS = 'Beasts of the Salt Coast'

let service: Service
beforeAll(async () => {
  service = await startService(undefined, {
    env: { QUORVELL_PAYMENTS: 'test', QUORVELL_SHOP_HOST: 'shop.example' },
    member: { tier: 'free' },
    others: [{ id: 'ben', username: 'Ben', emailVerified: false }],
    // The bestiary goes straight into the shop's store in the service's folder, so no test has to
    // put it on sale through a page. The card in the shop and the checkbox at the table are both
    // found later by this same name.
    prepare(dir) {
      const grants = { contentKind: 'bestiary' }
      new Shop(dir).put({ kind: 'content', name: BEASTS, price: 8, grants, published: true })
    },
  })
})
afterAll(async () => {
  // If the service never started, the variable is still unset, and without the question mark a
  // second error would cover the first. Stopping comes before removing, so that no running server
  // still uses the folder.
  await service?.stop()
  removeData(service)
})

/**
 * Takes a cookie as `name=value`, so `a=b` becomes the name `a` and the value `b`. With null there
 * is no cookie, and the page belongs to a visitor who isn't signed in. An expiry of -1 makes it a
 * session cookie, and it isn't marked secure because the service answers on plain http.
 */
function openAs(cookie: string | null, options: object = {}): Promise<Page> {
  const [name = '', value = ''] = cookie?.split('=') ?? []
  const kept = { name, value, domain: '127.0.0.1', path: '/', expires: -1 }
  const session = { ...kept, httpOnly: true, secure: false, sameSite: 'Lax' as const }
  const storageState = { cookies: cookie ? [session] : [], origins: [] }
  // The stored cookies come after the options, so no caller's options can replace who is signed
  // in.
  return browser.open(`${service.url}/shop`, { ...options, storageState })
}

test('what somebody buys is theirs at once, and can be lent to the game that they host', async () => {
  const page = await openAs(service.cookie)
  await page.getByText('Signed in as Ada · Free Member').waitFor()
  await page.getByText('TEST MODE').waitFor()
  const beasts = page.getByRole('article').filter({ hasText: BEASTS })
  // Locators look their element up anew at each use, so this one still finds the button after the
  // visit to the profile and back.
  const buy = beasts.getByRole('button', { name: 'Buy' })
  await buy.click()
  await beasts.getByText('We need a billing address before you can pay.').waitFor()
  await beasts.getByRole('link', { name: 'Open your profile' }).click()
  await page.getByLabel('Name to address it to').fill('Ada')
  await page.getByLabel('Address', { exact: true }).fill('1 Harbour Steps')
  await page.getByLabel('Country').fill('Kessary')
  await page.getByRole('button', { name: 'Save address' }).click()
  await page.getByText('Your billing address is saved.').waitFor()
  await page.goto(`${service.url}/shop`)
  // Pressed, not clicked, so the keyboard's focus sits on a button that is about to be disabled.
  // The last wait below is met only when the card itself has the focus, because `and` wants one
  // element that matches both.
  await buy.press('Enter')
  await beasts.getByText(`${BEASTS} is yours.`).waitFor()
  await beasts.getByRole('button', { name: 'Owned', disabled: true }).waitFor()
  // Whoever buys with the keyboard is still there.
  await beasts.and(page.locator(':focus')).waitFor()

  const pro = page.getByRole('article').filter({ hasText: 'For the GM who hosts every week.' })
  await pro.getByRole('button', { name: 'Yearly — $49.90' }).click()
  await page.getByText('Your membership: Pro, paid by the year.').waitFor()
  // A count doesn't wait for anything. The membership has to be on the page first, which the line
  // before sees to.
  expect(await pro.getByRole('button', { name: 'Your membership', disabled: true }).count()).toBe(2)
  await page.getByRole('button', { name: 'Cancel membership' }).click()
  await page.getByRole('button', { name: 'End it' }).click()
  await page.getByText('Your membership won’t renew.').waitFor()
  await page.getByRole('button', { name: 'Cancel membership' }).waitFor({ state: 'detached' })

  await page.goto(`${service.url}/?host`)
  await page.getByLabel('Your name').fill('Ada')
  await page.getByLabel('Share the content I own').check()
  await page.getByLabel(BEASTS).check()
  await page.getByRole('button', { name: 'Start the game' }).click()
  await page.getByText(`The GM put ${BEASTS} on the table.`).waitFor()
  // The purchase without an address is meant to be turned down, so a fault that names a 400 is let
  // through. Any other fault still fails the test.
  expect(browser.faults.filter((fault) => !fault.includes('400 (Bad Request)'))).toEqual([])
})

test('whoever never confirmed their email finds from the shop to another link for it', async () => {
  const page = await openAs(await signIn(service.url, 'ben'))
  await page.getByRole('button', { name: 'Monthly — $4.99' }).click()
  await page.getByText('Confirm your email address first').waitFor()
  await page.getByRole('link', { name: 'Open your profile' }).click()
  await page.getByRole('button', { name: 'Send the confirmation email again' }).click()
  await page.getByRole('dialog').getByText('Sent another confirmation link.').waitFor()
})

test.each([
  ['a dark room', { colorScheme: 'dark' }],
  ['daylight, on a phone', { colorScheme: 'light', viewport: { width: 390, height: 800 } }],
])('everybody can read the shop in %s, and is asked to sign in before they buy', async (_, how) => {
  const page = await openAs(null, how)
  await page.getByRole('button', { name: 'Monthly — $15.99' }).click()
  await page.getByText('Sign in first — what you buy goes on your account.').waitFor()
  // This is how far the page sticks out sideways. Something 410 pixels wide on the phone of 390
  // would give 20.
  expect(await page.evaluate('document.documentElement.scrollWidth - innerWidth')).toBe(0)
  expect(await barriers(page)).toEqual([])
})

test('the shop’s own name opens the shop, and every other name the game', async () => {
  // The connection goes to the same server both times, and only the Host header differs, so
  // neither name has to be known to any DNS.
  const titleAt = async (host: string) => {
    const page = await new Promise<string>((resolve, reject) => {
      get(service.url, { headers: { host } }, (response) => resolve(text(response))).on(
        'error',
        reject,
      )
    })
    return /<title>(.*?)<\/title>/.exec(page)?.[1]
  }
  // The setting holds the name without a port, so this also shows that a port in the header
  // doesn't hide the shop.
  expect(await titleAt('shop.example:443')).toBe('Shop — Quorvell')
  expect(await titleAt('other.example')).toMatch(/^Quorvell/)
})
