// Accounts in the browsers of their owners.
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { answerBotCheck } from '../tools/stand-ins/bot-check.ts'
import { PASSWORD as FIRST, startAccountService } from './account-service.ts'
import { barriers } from './browser.ts'
import { browser } from './own-browser.ts'

/**
 * Playwright's tap needs a context with touch, so the steps on the phone depend on hasTouch.
 */
const PHONE = {
  viewport: { width: 390, height: 844 },
  colorScheme: 'light',
  hasTouch: true,
} as const
/**
 * Ann's passwords follow one another: she signs up with the first, has this one after her first
 * reset and the third after the second. A sign-in has to use the one that holds at that point.
 */
const SECOND = 'a heron waits by the mill'
const THIRD = 'salt on seven wet stones'

/** The bot check comes from its provider, and browsers note every refusal. */
const EXPECTED = /^request to https:\/\/challenges|status of 40[0-9]|ERR_FAILED/

/**
 * For requests sent from the test itself, which plays the desktop app and has no page.
 */
const json = (body: object) => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify(body),
})

/**
 * One service and one mailbox for the whole file. The tests run in order and leave their accounts
 * and read mails behind.
 */
let service: Awaited<ReturnType<typeof startAccountService>>
beforeAll(async () => {
  service = await startAccountService('Bea')
})
afterAll(async () => {
  // Runs even when the start failed, and then there is no service to stop.
  await service?.stop()
})

/** Every form asks whether somebody is there before it can be sent. */
const checked = (page: Page) => page.getByText('Somebody is there.').first().waitFor()
/**
 * Finds an address that has a line to itself and the key as its first parameter. The mailbox moves
 * on past the mail it found, along with whatever came before it, so links have to be fetched in
 * the order in which they were sent.
 */
const link = (to: string, key: string) =>
  service.mailed(to, new RegExp(`^(http\\S+[?]${key}=\\S+)$`, 'm'))

async function open(path: string, options = {}): Promise<Page> {
  const page = await browser.open(`${service.url}/icon.svg`, options)
  await answerBotCheck(page.context())
  await page.goto(service.url + path)
  return page
}

/**
 * Only sends the form. What follows differs, a code, a welcome or a refusal, so callers wait for
 * that themselves.
 */
async function signIn(page: Page, login: string, password: string): Promise<void> {
  await page.getByLabel('Username or email').fill(login)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await checked(page)
  await page.getByRole('button', { name: 'Sign in' }).click()
}

async function setPassword(page: Page, password: string): Promise<void> {
  // Without exact, this label would also match the field that confirms the new password.
  await page.getByLabel('New password', { exact: true }).fill(password)
  await page.getByLabel('Confirm new password').fill(password)
  await checked(page)
  expect(await barriers(page)).toEqual([])
  await page.getByRole('button', { name: 'Set my new password' }).click()
  // A reset doesn't sign anybody in, so callers that go on as Ann call signIn next.
  await page.getByText('Your password is set. Sign in with it to carry on.').waitFor()
}

test('from a sign-up to the last goodbye', async () => {
  const home = await open('/')
  await home.getByRole('link', { name: 'Create account' }).click()
  // Two letters, one short of the minimum, so that the first attempt is refused.
  await home.getByLabel('Username').fill('An')
  await home.getByLabel('Email', { exact: true }).fill('ann@example.org')
  await home.getByLabel('Password', { exact: true }).fill(FIRST)
  await home.getByLabel('Confirm password').fill(FIRST)
  await home.getByLabel('I agree to the Terms').check()
  await home.getByText('Looks good').waitFor()
  await checked(home)
  expect(await barriers(home)).toEqual([])
  await home.getByRole('button', { name: 'Create account' }).click()
  // What was refused can be put right at once, however far it is from the button.
  await home.getByText('Usernames are 3 to 24 characters').waitFor()
  // Nothing is clicked here: the refusal must have put the focus into the username field. The
  // letter goes to its end and makes Ann.
  await home.keyboard.press('End')
  await home.keyboard.type('n')
  await home.getByText('Looks good').waitFor()
  await checked(home)
  await home.getByRole('button', { name: 'Create account' }).click()
  await home.getByText('Signed in as Ann.').waitFor()

  // Whoever hosts has confirmed their address first.
  await home.getByRole('link', { name: 'Go to the games' }).click()
  await home.getByRole('button', { name: 'View profile' }).waitFor()
  expect(await home.getByLabel('Your name').inputValue()).toBe('Ann')
  // Typed without a click as well. The name has to be focused and selected, or the field would
  // hold more than Thorn.
  await home.keyboard.type('Thorn')
  expect(await home.getByLabel('Your name').inputValue()).toBe('Thorn')
  // Back from another window, also where something on the way answers in the service's place.
  await home.getByLabel('Your name').fill('')
  await home.getByRole('button', { name: 'View profile' }).click()
  for (const isLost of [false, true]) {
    if (isLost) await home.route('**/api/auth/me', (route) => route.fulfill({ status: 404 }))
    // Waiting starts before the event, as the answer could otherwise be over before anybody
    // listens.
    const answer = home.waitForResponse('**/api/auth/me')
    await home.evaluate("dispatchEvent(new Event('focus'))")
    await (await answer).finished()
  }
  await home.unroute('**/api/auth/me')
  const profile = home.getByRole('dialog', { name: 'Your profile' })
  // Text is marked to beyond the edge.
  await profile.hover()
  // Pressed inside the dialog and let go outside it. This must not count as a click beside the
  // dialog, and the Close button can only be clicked if it's still open.
  await home.mouse.down()
  await home.mouse.move(5, 5)
  await home.mouse.up()
  await profile.getByLabel('Close').click()
  expect(await home.getByLabel('Your name').inputValue()).toBe('')
  await home.getByLabel('Your name').fill('Thorn')
  await home.getByRole('button', { name: 'Host a new game' }).click()
  // The address isn't confirmed yet, so this leads to the offer of another link and not to a game.
  await home.getByRole('button', { name: 'Start the game' }).click()
  await home.getByRole('button', { name: 'Send me the link again' }).click()
  await home.getByText('Sent. Open the link in it').waitFor()
  // Takes the letter from the sign-up out of the way. Without this line the next one would return
  // that older link instead of the one just asked for.
  await link('ann@example.org', 'verify')
  const confirm = await link('ann@example.org', 'verify')
  await home.getByRole('button', { name: 'Start the game' }).waitFor()
  await home.goto(confirm)
  await home.getByText('Email confirmed — thank you.').waitFor()
  // The key from the link must be gone from the address bar.
  expect(home.url()).toBe(`${service.url}/`)
  await home.getByRole('button', { name: 'Host a new game' }).click()
  await home.getByRole('button', { name: 'Start the game' }).click()
  await home.getByRole('heading', { name: 'Ann’s Game' }).waitFor()

  // A new device is let in by a code, and trusted from then on.
  const phone = await open('/sign-in', PHONE)
  // The username is found in lower case too, unlike at the deletion further down, which wants it
  // exactly.
  await signIn(phone, 'ann', FIRST)
  await phone.getByText('we emailed a six-digit code to a•••@example.org.').waitFor()
  expect(await barriers(phone)).toEqual([])
  await phone.getByLabel('Code from the email').fill('12345')
  await phone.keyboard.press('Enter')
  await phone.getByText('The code is six digits').waitFor()
  const code = await service.mailed('ann@example.org', /^ +(\d{6})$/m)
  // Typed with a gap, 123456 as 123 456, which the form has to take as six digits.
  await phone.getByLabel('Code from the email').fill(`${code.slice(0, 3)} ${code.slice(3)}`)
  await phone.keyboard.press('Enter')
  await phone.getByRole('link', { name: 'Go to the games' }).tap()
  await phone.getByRole('button', { name: 'Sign out' }).tap()
  await phone.getByRole('link', { name: 'Sign in' }).waitFor()

  // Whoever is sent away to sign in finds back.
  await phone.goto(`${service.url}/shop`)
  await phone.getByRole('link', { name: 'Sign in' }).tap()
  await phone.getByText('Playing as a').waitFor()
  await phone.getByRole('link', { name: 'Sign in' }).tap()
  // No code is asked for this time: the phone stays trusted although it was signed out.
  await signIn(phone, 'ann@example.org', FIRST)
  await phone.getByRole('link', { name: 'Go on where you were' }).tap()
  await phone.getByText('Signed in as Ann · Free Member').waitFor()

  // A forgotten password, set anew where somebody sits at a table. It signs out everywhere.
  await phone.goto(service.url)
  await phone.getByRole('button', { name: 'Sign out' }).tap()
  await phone.getByRole('link', { name: 'Sign in' }).waitFor()
  await phone.goto(`${service.url}/?forgot=1`)
  await phone.getByRole('heading', { name: 'Forgot your password?' }).waitFor()
  await phone.getByLabel('Email address').first().fill('ann@example.org')
  await checked(phone)
  expect(await barriers(phone)).toEqual([])
  await phone.getByRole('button', { name: 'Send me a link' }).tap()
  await phone.getByText('If that address has an account, a link is on its way.').waitFor()
  // Asked for on the phone and opened in the other browser, so the link isn't tied to where the
  // request was made.
  await home.goto(await link('ann@example.org', 'reset'))
  await setPassword(home, SECOND)
  expect(home.url()).toBe(`${service.url}/sign-in`)
  expect(await home.getByLabel('Username or email').inputValue()).toBe('Ann')
  await signIn(home, 'Ann', SECOND)
  await home.getByRole('link', { name: 'Go to the games' }).click()
  // The page still belonged to the table it sat at before the reset, and has to leave it before
  // the profile can be reached.
  await home.getByRole('button', { name: 'Leave' }).click()

  // To another address, confirmed on the phone, and back by the link that the old one was sent.
  await home.getByRole('button', { name: 'View profile' }).click()
  await profile.getByText('Change email address').click()
  await profile.getByLabel('New email address').fill('ann@new.example')
  await profile.getByLabel('Your password', { exact: true }).fill(SECOND)
  await profile.getByRole('button', { name: 'Move my account' }).click()
  await profile.getByText('We’ve sent a link to ann@new.example.').waitFor()
  expect(await barriers(home)).toEqual([])
  // The phone is signed out at this point. The link alone moves the account, and the phone stays
  // signed out afterwards.
  await phone.goto(await link('ann@new.example', 'confirm-email'))
  await phone.getByText('Your account is on its new address now.').waitFor()
  await phone.getByRole('link', { name: 'Sign in' }).waitFor()
  // This letter has to come after the one with the confirmation, since the mailbox has already
  // moved past that.
  await home.goto(await link('ann@example.org', 'undo-email'))
  await home.getByText('Your account is back on a•••@example.org.').waitFor()
  await home.getByText('Playing as a').waitFor()
  // Nobody asked for this link. It arrives after the undo, which has also signed this browser out,
  // and the link from the forgotten password was passed long ago.
  await home.goto(await link('ann@example.org', 'reset'))
  await setPassword(home, THIRD)

  // The desktop app sends its person to the browser, and is let in when they say so.
  const start = await fetch(`${service.url}/api/auth/app/start`, json({ page: 'sign-up' }))
  // Object makes the unknown answer readable, and turns null into an empty object instead of
  // throwing.
  const { pollToken, url } = Object(await start.json())
  const poll = async () => {
    const answer = await fetch(`${service.url}/api/auth/app/poll`, json({ pollToken }))
    return Object(await answer.json()).state
  }
  await home.goto(url)
  // The app asked for the sign-up page, but Ann has an account already.
  await home.getByRole('tab', { name: 'Sign in' }).click()
  await signIn(home, 'Ann', THIRD)
  await home.getByText('Let the Quorvell app sign in as Ann?').waitFor()
  // Signing in isn't consent yet. The app goes on waiting until the button is pressed.
  expect(await poll()).toBe('waiting')
  expect(await barriers(home)).toEqual([])
  await home.getByRole('button', { name: 'Let the app sign in' }).click()
  await home.getByText('Quorvell has you signed in.').waitFor()
  expect(await poll()).toBe('ready')

  // All of it to take home, and an end.
  await home.getByRole('link', { name: 'Go to the games' }).click()
  await home.getByRole('button', { name: 'View profile' }).click()
  await profile.getByText('Your data').click()
  // The download may begin with the click, so the waiting has to be set up before it.
  const [copy] = await Promise.all([
    home.waitForEvent('download'),
    profile.getByRole('button', { name: 'Download my data' }).click(),
  ])
  expect(copy.suggestedFilename()).toBe('quorvell-Ann.json')
  // The address in the copy is the old one again, which shows that the undo reached the stored
  // account.
  expect(readFileSync(await copy.path(), 'utf8')).toContain('"email": "ann@example.org"')
  await profile.getByText('Delete my account').first().click()
  await profile.getByLabel('Password', { exact: true }).fill(THIRD)
  // Lower case keeps the button disabled here, though it was good enough for signing in.
  await profile.getByLabel('Type your username').fill('ann')
  const leave = profile.getByRole('button', { name: 'Delete my account' })
  expect(await leave.isDisabled()).toBe(true)
  await profile.getByLabel('Type your username').fill('Ann')
  await leave.click()
  await home.getByText('Playing as a').waitFor()
  await home.getByRole('link', { name: 'Sign in' }).click()
  await signIn(home, 'Ann', THIRD)
  // A deleted account gets the same answer as a wrong password, so nothing tells that it once
  // existed.
  await home.getByText('Wrong username/email or password.').waitFor()
})

test('a member looks after address, payments and devices', async () => {
  // Who blocks the bot check can still try, and is told when it was needed.
  const page = await browser.open(`${service.url}/icon.svg`)
  const context = page.context()
  await context.route('https://challenges.cloudflare.com/**', (route) => route.abort())
  await page.goto(`${service.url}/sign-in`)
  await page.getByText('The check could not load.').waitFor()
  await page.getByLabel('Username or email').fill('bea@example.org')
  await page.getByLabel('Password', { exact: true }).fill(FIRST)
  await page.keyboard.press('Enter')
  await page.getByText('Please complete the “I’m not a robot” check').waitFor()

  await answerBotCheck(context)
  // The open page has already failed to load its check, and only a fresh one asks for it again.
  await page.reload()
  await page.getByLabel('Username or email').fill('bea@example.org')
  await page.getByRole('button', { name: 'Email me a sign-in link' }).click()
  // The first click opens a second form with a check of its own, so its message is the second on
  // the page and its button the last.
  await page.getByText('Somebody is there.').nth(1).waitFor()
  await page.getByRole('button', { name: 'Email me a sign-in link' }).last().click()
  await page.getByText('a sign-in link is on its way').waitFor()
  await page.goto(await link('bea@example.org', 'signin'))
  await page.getByText('Signed in from your email link.').waitFor()
  // The account written by hand holds no record of agreed terms, so the notice appears at the
  // first sign-in and has to go before the test carries on.
  await page.getByRole('button', { name: 'I agree' }).click()
  await page.getByText('We’ve updated our').waitFor({ state: 'detached' })

  await page.getByRole('button', { name: 'View profile' }).click()
  const profile = page.getByRole('dialog', { name: 'Your profile' })
  await profile.getByText('b•••@example.org').waitFor()
  await profile.getByRole('button', { name: 'Show' }).click()
  // The password field must take the focus by itself after Show, as nothing is clicked before
  // typing.
  await page.keyboard.type(FIRST)
  await page.keyboard.press('Enter')
  await profile.getByText('bea@example.org').waitFor()

  // The billing page opens in a window of its own, or behind a link where the browser allows none.
  const billing = 'https://billing.example/cards'
  // Set on the context and not on the page, because a route of the page wouldn't cover the new
  // window.
  await context.route(billing, (route) => route.fulfill({ body: 'Cards' }))
  const portal = { ok: true, overview: null, updatePaymentMethod: billing, cancel: null }
  await context.route('**/api/shop/portal', (route) => route.fulfill({ json: portal }))
  // The date comes from the subscription that the account was started with.
  await profile.getByText('renews May 4, 2031').waitFor()
  const openBilling = async () => {
    await profile.getByRole('button', { name: 'Update payment method' }).click()
    await profile.getByRole('button', { name: 'Open Paddle’s billing page' }).click()
  }
  const [popup] = await Promise.all([page.waitForEvent('popup'), openBilling()])
  await popup.getByText('Cards').waitFor()
  // The billing page gets no handle on the window that opened it.
  expect(await popup.evaluate('opener')).toBeNull()
  // Plays a browser that blocks popups, where window.open gives back null. The second round must
  // then offer a plain link.
  await page.evaluate('window.open = () => null')
  await openBilling()
  const instead = profile.getByRole('link', { name: 'Open Paddle’s billing page' })
  expect(await instead.getAttribute('href')).toBe(billing)

  await profile.getByText('Billing address').click()
  await profile.getByLabel('Name to address it to').fill('Bea Mill')
  await profile.getByLabel('Address', { exact: true }).fill('1 Bridge Lane')
  await profile.getByLabel('Country').fill('Norway')
  await profile.getByRole('button', { name: 'Save address' }).click()
  await profile.getByText('Your billing address is saved.').waitFor()
  await profile.getByLabel('Your password, to see or change it').fill(FIRST)
  await profile.getByRole('button', { name: 'Show it' }).click()
  // The field fills only once the service has answered, and inputValue reads it a single time, so
  // it's asked again until it fits.
  await expect
    .poll(() => profile.getByLabel('Address', { exact: true }).inputValue())
    .toBe('1 Bridge Lane')

  await profile.getByText('Devices you trust').click()
  await profile.getByText('· this one').waitFor()
  // Has to be registered before the click: without a listener Playwright dismisses dialogs, which
  // would answer the question with no.
  page.on('dialog', (question) => question.accept())
  await profile.getByRole('button', { name: 'Sign out everywhere else' }).click()
  // This browser stays signed in but loses its trust too, so the list ends up empty.
  await profile.getByText('No trusted devices.').waitFor()
  expect(await barriers(page)).toEqual([])

  // Whose membership staff have ended isn't told that it goes on.
  await context.route('**/api/auth/me', async (route) => {
    const { account } = await (await route.fetch()).json()
    await route.fulfill({ json: { account: { ...account, tier: 'free' } } })
  })
  await page.evaluate("dispatchEvent(new Event('focus'))")
  await profile.getByText('See what a membership adds').waitFor()
})

// Stands last because it looks back on faults gathered while the other tests ran. The blocked
// check and the 404 were caused on purpose, and the pattern above lets them through.
test('nothing went wrong in any of the pages', () => {
  expect(browser.faults.filter((fault) => !EXPECTED.test(fault))).toEqual([])
})
