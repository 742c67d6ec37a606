// The whole service, once, as its people have it: from its first start to the day that a member leaves.
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerBotCheck } from '../tools/stand-ins/bot-check.ts'
import { backToShop, openedCheckout } from './browser.ts'
import { row } from './desk-page.ts'
import { type Installed, installApp, makePerson, type Person } from './desktop-app.ts'
import { browser } from './own-browser.ts'
import { openWholeService, type WholeService } from './whole-service.ts'

const PASSWORD = 'nine lanterns under the bridge'

let service: WholeService
let installed: Installed
/** The one who runs it, and a member. */
let olga: Page
let ada: Page
let hersAtHome: Person

beforeAll(async () => {
  const opening = openWholeService('olga@example.org')
  installed = await installApp('0.1.0')
  service = await opening
})
afterAll(async () => {
  await hersAtHome?.remove()
  await service?.stop()
  installed?.remove()
})

const until = <Value>(value: () => Value) => expect.poll(value, { timeout: 20_000 })
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()

async function visit(path: string): Promise<Page> {
  const page = await browser.open(`${service.url}/icon.svg`)
  await answerBotCheck(page.context())
  await page.context().route('https://*.paddle.com/**', async (route) => {
    const { pathname } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: service.paddle.url + pathname }) })
  })
  await page.goto(service.url + path)
  return page
}

async function signUp(name: string): Promise<Page> {
  const email = `${name.toLowerCase()}@example.org`
  const page = await visit('/')
  await page.getByRole('link', { name: 'Create account' }).click()
  await page.getByLabel('Username').fill(name)
  await page.getByLabel('Email', { exact: true }).fill(email)
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await page.getByLabel('Confirm password').fill(PASSWORD)
  await page.getByLabel('I agree to the Terms').check()
  await page.getByText('Somebody is there.').waitFor()
  await press(page, 'Create account')
  await page.getByText(`Signed in as ${name}.`).waitFor()
  await page.goto(await service.mailed(email, /^(http\S+[?]verify=\S+)$/m))
  await page.getByText('Email confirmed — thank you.').waitFor()
  return page
}

/** What a link opens beside the page. */
async function opened(page: Page, link: string): Promise<Page> {
  const [beside] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('link', { name: link }).first().click(),
  ])
  return beside
}

async function sitDown(page: Page, name: string, game: string): Promise<void> {
  await page.getByLabel('Your name').fill(name)
  await press(page, new RegExp(`^${game}`))
  await press(page, `Join ${game}`)
  await page.getByRole('heading', { name: game }).waitFor()
}

/** At the desk's terminal. */
async function type(page: Page, line: string): Promise<void> {
  await page.getByLabel('Command').fill(line)
  await page.getByLabel('Command').press('Enter')
}

test('whoever signs up first owns the service, and opens its shop and its Discord server', async () => {
  olga = await signUp('Olga')
  const { items } = await (await olga.request.get(`${service.url}/api/shop`)).json()
  service.price(items)
  await olga.goto(`${service.url}/admin`)
  await olga.getByText('Signed in as Olga. You own this server.').waitFor()
  await type(olga, 'restart now')
  await service.startAgain()
  await olga.reload()
  const build = olga.getByRole('button', { name: 'Set up the Discord server' })
  await build.click()
  await build.and(olga.locator(':enabled')).waitFor()
  await olga.reload()
  await olga.getByText(/^Set up .+ 0 accounts connected\.$/).waitFor()
})

test('a member signs up, confirms and buys a membership', async () => {
  ada = await signUp('Ada')
  const shop = await opened(ada, 'Shop')
  const subscribe = () => press(shop, 'Monthly — $15.99')
  await subscribe()
  await shop.getByText('We need a billing address before you can pay.').waitFor()
  await shop.getByRole('link', { name: 'Open your profile' }).click()
  await shop.getByLabel('Name to address it to').fill('Ada Mill')
  await shop.getByLabel('Address', { exact: true }).fill('1 Bridge Lane')
  await shop.getByLabel('Country').fill('Norway')
  await press(shop, 'Save address')
  await shop.getByText('Your billing address is saved.').waitFor()
  await shop.goto(`${service.url}/shop`)
  await subscribe()
  const checkout = await openedCheckout(shop)
  await checkout.getByRole('button', { name: 'Pay', exact: true }).click()
  await checkout.getByText('Paid. Thank you!').waitFor()
  await backToShop(shop)
  await shop.getByText('Your membership: Ultimate, paid by the month.').waitFor()
  await shop.close()
  await backTo(ada)
  await ada.getByText('Ada Ultimate').waitFor()
})

/** Browsers that are driven believe that every page is always looked at. */
const backTo = (page: Page) => page.evaluate("dispatchEvent(new Event('focus'))")

test('she signs in to the app, hosts there, and friends join by her code', async () => {
  hersAtHome = await makePerson(installed, { QUORVELL_SERVICE: service.url })
  const { launcher, window } = await hersAtHome.start()
  await press(launcher, 'Sign in')
  await until(hersAtHome.outside).toHaveLength(1)
  await ada.goto(hersAtHome.outside()[0] ?? '')
  await press(ada, 'Let the app sign in')
  const tiers = () => launcher.locator('#ladder').innerText()
  await until(tiers).toMatch(/Mythic\s+in the shop\s+Ultimate\s+yours/)

  await press(launcher, 'Host Game')
  const game = await window(/[?]host/)
  await game.getByLabel('Game name').fill('Salt')
  await game.getByLabel('Your name').fill('Ada')
  await press(game, 'Start the game')
  await game.getByRole('heading', { name: 'Salt' }).waitFor()
  await press(launcher, 'Share')
  const code = launcher.locator('#code')
  await until(() => code.textContent()).toMatch(/^[A-Z2-9]{6}$/)
  const friend = await visit(`/g/${await code.textContent()}`)
  await sitDown(friend, 'Bo', 'Salt')
  await launcher.getByText('1 joined this way').waitFor()
})

test('at a table of the service one reports another, and a moderator acts', async () => {
  const mona = await signUp('Mona')
  const cyra = await signUp('Cyra')
  await olga.reload()
  await row(olga, 'Mona').getByLabel('Role of Mona').selectOption('Role: moderator')
  await olga.getByText('Mona is now: moderator.').waitFor()

  await ada.goto(service.url)
  await press(ada, 'Host a new game')
  await ada.getByLabel('Game name').fill('Harbour')
  await press(ada, 'Start the game')
  await ada.getByRole('heading', { name: 'Harbour' }).waitFor()
  await cyra.goto(service.url)
  await sitDown(cyra, 'Thorn', 'Harbour')
  const friend = await visit('/')
  await sitDown(friend, 'Bo', 'Harbour')
  const words = cyra.getByPlaceholder(/^Message the table/)
  await words.fill('Nobody wants you here, Bo.')
  await words.press('Enter')
  await friend.getByText('Nobody wants you here, Bo.').waitFor()
  const said: string[] = []
  friend.on('dialog', (question) => {
    said.push(question.message())
    return question.accept(`${'Insults, '.repeat(20)}then threats`)
  })
  await press(friend, /At the table\s*3/)
  await press(friend, 'Report Thorn')
  await until(() => said).toHaveLength(2)
  const [id] = /R-\w{5}/.exec(said[1] ?? '') ?? []

  await mona.goto(`${service.url}/admin`)
  await type(mona, `show ${id}`)
  await mona.getByText('about Thorn   at Harbour').waitFor()
  await mona.getByText('signed in as Cyra').waitFor()
  await mona.getByText('then threats').waitFor()
  await row(mona, 'Cyra').getByRole('button', { name: 'Suspend…' }).click()
  await mona.getByLabel('Reason').fill('Insults')
  await mona.getByRole('dialog').getByRole('button', { name: 'Suspend' }).click()
  await mona.getByText('Cyra is suspended and has been signed out everywhere.').waitFor()
  await type(mona, `close ${id} "Out for a week"`)
  await mona.getByText(`${id} closed.`).waitFor()

  await cyra.goto(`${service.url}/sign-in`)
  await cyra.getByLabel('Username or email').fill('Cyra')
  await cyra.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await cyra.getByText('Somebody is there.').first().waitFor()
  await press(cyra, 'Sign in')
  await cyra.getByText('Reason: Insults').waitFor()
})

test('the member asks on the forum, joins Discord, cancels, takes her data and leaves', async () => {
  await ada.goto(service.url)
  await press(ada, 'Leave')
  const forum = await opened(ada, 'Forums')
  await forum.getByRole('link', { name: 'Help & questions' }).click()
  await press(forum, 'New thread')
  await forum.getByLabel('Title').fill('Can it snow?')
  await forum.getByLabel('What’s on your mind?').fill('My players walk north.')
  await forum.getByRole('button', { name: 'Post', exact: true }).click()
  await forum.getByRole('heading', { name: 'Can it snow?' }).waitFor()
  const onDiscord = service.discord.person('Ada')
  service.discord.visitor = onDiscord
  await forum.getByRole('link', { name: 'Connect Discord for your role' }).click()
  await forum.getByRole('link', { name: 'Open Discord' }).click()
  await forum.getByText('You are Ada. 🌟 Ultimate').waitFor()

  const shop = await opened(ada, 'Shop')
  await press(shop, 'Cancel membership')
  await press(shop, 'End it')
  await shop.getByText('Your membership won’t renew.').waitFor()
  await shop.close()
  await backTo(ada)
  await press(ada, 'View profile')
  await ada.getByText('Your Ultimate membership is set to end.').waitFor()
  await ada.getByText('Your data').click()
  const [copy] = await Promise.all([ada.waitForEvent('download'), press(ada, 'Download my data')])
  const held = JSON.parse(readFileSync(await copy.path(), 'utf8')).account
  expect(held).toMatchObject({ discord: { username: 'Ada' }, address: { name: 'Ada Mill' } })

  await ada.getByText('Delete my account').first().click()
  const profile = ada.getByRole('dialog')
  await profile.getByLabel('Password', { exact: true }).fill(PASSWORD)
  await profile.getByLabel('Type your username').fill('Ada')
  await profile.getByRole('button', { name: 'Delete my account' }).click()
  await ada.getByText('Playing as a').waitFor()
  await service.mailed('ada@example.org', /(has been deleted)/)
  await until(() => service.discord.guild.members.get(onDiscord.id)?.roles).toEqual([])
  await forum.goto(`${service.url}/community/help`)
  await forum.getByRole('link', { name: 'Can it snow?' }).click()
  await forum.getByText('a deleted account').first().waitFor()
  await olga.reload()
  await row(olga, 'Mona').waitFor()
  expect(await row(olga, 'Ada').count()).toBe(0)
})

/** The bot check comes from its provider, and browsers note every refusal. */
const EXPECTED = /^request to https:\/\/challenges|status of 40[134]/

test('nothing went wrong in any of the pages', () => {
  expect(browser.faults.filter((fault) => !EXPECTED.test(fault))).toEqual([])
})
