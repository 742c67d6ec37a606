// What the owner does at the operator's desk in a browser, and what a failure looks like there.
import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { BEASTS, type Desk, expectFit, NARROW, row, startDesk } from './desk-page.ts'

let desk: Desk
beforeAll(async () => {
  desk = await startDesk()
})
afterAll(() => desk?.stop())

test('the owner looks after an account, and each change holds at once', async () => {
  const page = await desk.open()
  await page.getByText('Signed in as Ada. You own this server.').waitFor()
  const asked: string[] = []
  page.on('dialog', (question) => {
    asked.push(question.message())
    question.accept()
  })
  const ben = row(page, 'Ben')
  const press = (name: string) => ben.getByRole('button', { name, exact: true }).click()

  await ben.getByLabel('Membership of Ben').selectOption('Elite — 10 games, 16 players, 3 GMs')
  await expect.poll(async () => (await desk.account('ben'))?.tier).toBe('elite')
  // What nobody may be any more is shown as nothing, so that everything else can be chosen.
  const gus = row(page, 'Gus').getByLabel('Membership of Gus')
  expect(await gus.inputValue()).toBe('')
  await gus.selectOption('free')
  await expect.poll(async () => (await desk.account('gus'))?.tier).toBe('free')

  await ben.getByLabel('Role of Ben').selectOption('Role: support')
  await page.getByText('Ben is now: support.').waitFor()
  await press('Permissions…')
  await page.getByLabel('users.reset — ').uncheck()
  await expectFit(page)
  await page.getByRole('button', { name: 'Save Ben’s permissions' }).click()
  await ben.getByText('users.view community.moderate').waitFor()
  expect(await ben.getByLabel('Role of Ben').locator(':checked').textContent()).toBe('Role: custom')
  await press('Has access')
  await ben.getByRole('button', { name: 'No access' }).waitFor()

  await press('Show')
  await ben.getByText('ben@example.org').waitFor()
  await press('Hide')
  await ben.getByText('b****@e****.org').waitFor()
  await press('Send reset link')
  await page.getByText(/^Sent to .+@example.org. The link works once, for an hour.$/).waitFor()
  expect(asked).toEqual(['Email Ben a link to set a new password?'])

  await press('Items…')
  const line = page.getByLabel('Items of Ben').locator('div', { hasText: `${BEASTS} (content)` })
  await line.getByRole('button', { name: 'Give' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Give' }).click()
  await page.getByText(new RegExp(`^Gave ${BEASTS} to Ben until [\\d/]+\\.$`)).waitFor()
  await ben.getByText(`owns: ${BEASTS} (until `).waitFor()
  await press('Items…')
  await line.getByRole('button', { name: 'Take away' }).click()
  await page.getByText(`Took ${BEASTS} from Ben.`).waitFor()
  expect((await desk.account('ben'))?.owns).toEqual([])

  const [list] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('link', { name: 'Download marketing list (.csv)' }).click(),
  ])
  expect(list.suggestedFilename()).toMatch(/^quorvell-marketing-.*\.csv$/)
})

test('the end of a suspension is shown before it is confirmed, and no held key confirms it', async () => {
  const page = await desk.open()
  const ben = row(page, 'Ben')
  const suspend = ben.getByRole('button', { name: 'Suspend…' })
  const window = page.getByRole('dialog', { name: 'Suspend Ben' })
  const amount = window.getByLabel('How many')
  const go = window.getByRole('button', { name: 'Suspend' })
  await suspend.click()
  await expectFit(page)
  expect(await amount.evaluate('getSelection().toString()')).toBe('7')
  await amount.pressSequentially('x0')
  await window.getByText('Type how many.').waitFor()
  expect([await amount.inputValue(), await go.isDisabled()]).toEqual(['0', true])
  await amount.press('Enter')
  await window.getByText('Until lifted (no end date)').click()
  await window.getByText('No end date.').waitFor()
  expect(await amount.isDisabled()).toBe(true)
  await page.keyboard.press('Escape')
  await window.waitFor({ state: 'detached' })
  expect((await desk.account('ben'))?.suspended).toBeNull()

  await suspend.focus()
  await page.keyboard.down('Enter')
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await amount.fill('007')
  const year = new Date(Date.now() + 7 * 86_400_000).getFullYear()
  await window.getByText(new RegExp(`^Ends on .+, ${year}\\.$`)).waitFor()
  const sent = page.waitForRequest('**/moderate')
  await window.getByLabel('Reason').fill(' Too loud. ')
  await window.getByLabel('Reason').press('Enter')
  expect((await sent).postDataJSON()).toMatchObject({ length: '7d', reason: 'Too loud.' })
  await page.getByText('Ben is suspended and has been signed out everywhere.').waitFor()
  await ben.getByText(/^suspended until [\d/]+ — Too loud\.$/).waitFor()
  // Whoever works with the keyboard is still in that row.
  await page.keyboard.press('Enter')
  await page.getByText('Ben can sign in again.').waitFor()
})

test('a game is stopped with a reason, and the list keeps itself current while somebody types', async () => {
  const page = await desk.open(undefined, NARROW)
  const heard = new Promise<{ reason: string }>((told) => desk.gm.once('kicked', told))
  const salt = row(page, 'Salt')
  await salt.getByText('Ada (GM)').waitFor()
  await page.getByText('2 games running · 1 person connected').waitFor()
  await salt.getByRole('button', { name: 'Stop game' }).click()
  await page.getByText('The game stays saved and Ada can host it again.').waitFor()
  await page.getByLabel('A reason they will see').fill('Spam')
  await page.getByRole('dialog').getByRole('button', { name: 'Stop game' }).click()
  await page.getByText('Stopped “Salt”. 1 person was sent back to the game list.').waitFor()
  await salt.waitFor({ state: 'detached' })
  expect((await heard).reason).toContain('Spam')
  desk.gm.connect()
  await desk.host()
  await page.getByRole('button', { name: 'Refresh' }).click()
  await salt.waitFor()

  const half = page.getByPlaceholder('Pro membership')
  await half.fill('Half an it')
  desk.gm.disconnect()
  const sum = page.getByText('2 games running · 0 people connected')
  await expect
    .poll(async () => {
      await page.clock.fastForward(30_000)
      return sum.isVisible()
    })
    .toBe(true)
  expect(await half.inputValue()).toBe('Half an it')
})

test('the shop is filled, priced and offered from one page, and a refusal loses nothing', async () => {
  const page = await desk.open(undefined, NARROW)
  page.on('dialog', (question) => question.accept())
  await page.getByText('TEST MODE — no money taken').waitFor()
  const form = page.locator('form', { has: page.getByRole('heading', { name: /^(Add|Change) / }) })
  await form.getByLabel('Kind').selectOption('Content')
  expect(await form.getByLabel('Paid').isDisabled()).toBe(true)
  await form.getByLabel('Gives').selectOption('module')
  await form.getByLabel('Name').fill('The Drowned Abbey')
  await form.getByLabel('Price, US dollars').fill('six')
  await form.getByLabel('On sale').check()
  const add = page.getByRole('button', { name: 'Add to the shop' })
  await add.click()
  await page.getByText('That price isn’t a number of dollars (like 4.99).').waitFor()
  expect(await form.getByLabel('Name').inputValue()).toBe('The Drowned Abbey')
  await form.getByLabel('Price, US dollars').fill('6')
  await add.dblclick()
  await page.getByText('The Drowned Abbey saved and on sale.').waitFor()
  const abbey = row(page, 'The Drowned Abbey')
  await abbey.getByText('$6.00').waitFor()
  expect(await abbey.count()).toBe(1)

  await page.getByLabel('Item', { exact: true }).selectOption('The Drowned Abbey')
  await page.getByRole('button', { name: 'Set the pick' }).click()
  await page.getByText('Set.', { exact: true }).waitFor()
  await page.getByText(/^\d{4}-\d\d: The Drowned Abbey$/).waitFor()
  await page.getByLabel('Month', { exact: true }).fill('2031-05')
  expect(await page.getByLabel('Item', { exact: true }).inputValue()).toBe('')

  await abbey.getByRole('button', { name: 'Change' }).click()
  expect(await form.getByLabel('Kind').isDisabled()).toBe(true)
  expect(await form.getByLabel('Gives').inputValue()).toBe('module')
  await form.getByLabel('Price, US dollars').fill('')
  await form.getByLabel('On sale').uncheck()
  await page.getByRole('button', { name: 'Save changes' }).click()
  await page.getByText('The Drowned Abbey saved as a draft.').waitFor()
  await abbey.getByText('no price yet').waitFor()
  await abbey.getByRole('button', { name: 'Change' }).click()
  await abbey.getByRole('button', { name: 'Remove' }).click()
  await page.getByText('The Drowned Abbey is out of the shop.').waitFor()
  await abbey.waitFor({ state: 'detached' })
  await page.getByRole('heading', { name: 'Add an item' }).waitFor()

  const offer = page.getByLabel('How Kessary is offered')
  await offer.selectOption({ index: 1 })
  const label = await offer.locator(':checked').textContent()
  await page.getByText(`Kessary: ${label}.`).waitFor()
  await expectFit(page)
})

test('the community’s requests lead to their threads, and its Discord server is built with one press', async () => {
  await desk.send('/api/community/thread', {
    board: 'requests',
    title: 'A tide table',
    body: 'Six maps.',
    request: { kind: 'module', licence: 'mine', link: 'https://tides.example/table' },
  })
  const page = await desk.open()
  await page.getByText('▲ 1 A tide table · module · mine · open · by Ada').waitFor()
  const [thread] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('link', { name: 'A tide table' }).click(),
  ])
  await thread.getByRole('heading', { name: 'A tide table' }).waitFor()

  await page.getByText('Connected, not set up yet.').waitFor()
  const build = page.getByRole('button', { name: 'Set up the Discord server' })
  await build.click()
  await page.getByText('Working…').waitFor()
  expect(await build.isDisabled()).toBe(true)
  await build.and(page.locator(':enabled')).waitFor()
  expect(desk.discord.guild.channels.size).toBeGreaterThan(10)
  await page.reload()
  await page.getByText(/^Set up .+\. 0 accounts connected\.$/).waitFor()
  await page.getByRole('button', { name: 'Repair the Discord server' }).waitFor()
})

test('the terminal remembers what was typed, and the lists agree with what it did', async () => {
  const page = await desk.open()
  const line = page.getByLabel('Command')
  const answers = page.getByRole('log')
  const type = async (words: string) => {
    await line.fill(words)
    await line.press('Enter')
  }
  expect(await line.evaluate('document.activeElement.id')).toBe('command')
  await type('  ')
  await type('tier ben mythic')
  await expect.poll(async () => (await desk.account('ben'))?.tier).toBe('mythic')
  await expect.poll(() => page.getByLabel('Membership of Ben').inputValue()).toBe('mythic')
  await type('Clear')
  await answers.getByText('No command called "Clear". Type `help`.').waitFor()
  const typed: string[] = []
  for (const key of ['ArrowUp', 'ArrowUp', 'ArrowUp', 'ArrowDown', 'ArrowDown', 'ArrowDown']) {
    await line.press(key)
    typed.push(await line.inputValue())
  }
  const first = 'tier ben mythic'
  expect(typed).toEqual(['Clear', first, first, 'Clear', '', ''])
  await type(' clear ')
  expect(await answers.textContent()).toBe('')
})

test('a failure never reads like a success, and everything stays as it was', async () => {
  const page = await desk.open()
  page.on('dialog', (question) => question.accept())
  await page.route('**/admin/api/**', (route, request) =>
    request.method() === 'POST'
      ? route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>Bad gateway</h1>' })
      : route.continue(),
  )
  const ben = row(page, 'Ben')
  const press = (place: Page | Locator, name: string) =>
    place.getByRole('button', { name, exact: true }).click()
  const confirmed = async (place: Locator, name: string, action: string) => {
    await press(place, name)
    await press(page.getByRole('dialog'), action)
  }
  const deeds = {
    tier: () => page.getByLabel('Membership of Ben').selectOption('pro'),
    role: () => page.getByLabel('Role of Ben').selectOption('admin'),
    access: () => press(ben, 'No access'),
    email: () => press(ben, 'Show'),
    reset: () => press(ben, 'Send reset link'),
    suspend: () => confirmed(ben, 'Suspend…', 'Suspend'),
    async give() {
      await press(ben, 'Items…')
      await confirmed(page.getByLabel('Items of Ben').locator('.line').first(), 'Give', 'Give')
    },
    stop: () => confirmed(row(page, 'Salt'), 'Stop game', 'Stop game'),
    add: () => press(page, 'Add to the shop'),
    remove: () => press(row(page, BEASTS), 'Remove'),
    pick: () => press(page, 'Set the pick'),
    offer: () => page.getByLabel('How Kessary is offered').selectOption({ index: 2 }),
    discord: () => page.getByRole('button', { name: /the Discord server$/ }).click(),
    async command() {
      await page.getByLabel('Command').fill('tier ben pro')
      await page.getByLabel('Command').press('Enter')
    },
  }
  const chosen = () =>
    page.evaluate(`Array.from(document.querySelectorAll('.rows select'), ({ value }) => value)`)
  // The shop's list comes last.
  await page.getByLabel('How Kessary is offered').waitFor()
  const held = await chosen()
  for (const [name, deed] of Object.entries(deeds)) {
    await page.evaluate(
      `for (const line of document.querySelectorAll('.told, .said')) line.textContent = ''`,
    )
    await deed()
    await expect
      .poll(() => page.getByText('Something went wrong.').count(), { message: name })
      .toBe(1)
    await expect.poll(chosen, { message: name }).toEqual(held)
    expect(await page.locator('[data-look="good"]:is(.told, .said)').count(), name).toBe(0)
    // A game's own button comes back with the list.
    const disabled = page.locator('#desk button:disabled')
    await expect.poll(() => disabled.count(), { message: name }).toBe(0)
  }
})
