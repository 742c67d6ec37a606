// A fight as people have it on their screens: the GM at a desk, one player with the sheet over the map, and one on a
// phone. Its tests are its scenes, each goes on where the one before it ended.
import type { Locator, Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { barriers, hostSalt, joinSalt } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'

let gm: Page
let desk: Page
let phone: Page
let panel: Locator

async function join(name: string, character: string, options = {}): Promise<Page> {
  const page = await joinSalt(browser, gm, name, options)
  await page.getByRole('button', { name: 'Character', exact: true }).click()
  await page.getByLabel('Character name').fill(character)
  return page
}

const bar = (page: Page) => page.getByRole('region', { name: 'Combat tracker' })
// The button that ends somebody’s turn names them too.
const chip = (page: Page, name: string) =>
  bar(page).getByRole('listitem').getByRole('button', { name })
const card = (name: string) => panel.getByRole('article', { name })

/** Adds a creature that the search shows under exactly this name. */
async function add(name: string, count: number, shown = name): Promise<void> {
  await panel.getByRole('searchbox').fill(name)
  await panel.getByLabel('How many').fill(String(count))
  const found = panel.getByRole('listitem').filter({ has: gm.getByText(shown, { exact: true }) })
  await found.getByRole('button', { name: 'Add' }).click()
  await card(name).first().waitFor()
}

/** Goes on to the turn of whoever is called so. */
async function passTo(name: string): Promise<void> {
  const turn = bar(gm).getByText(`Turn: ${name}`)
  for (let turns = 0; turns < 5 && !(await turn.isVisible()); turns++) {
    const before = await bar(gm)
      .getByText(/^Turn: /)
      .textContent()
    await panel.getByRole('button', { name: 'Next turn' }).click()
    await expect
      .poll(() =>
        bar(gm)
          .getByText(/^Turn: /)
          .textContent(),
      )
      .not.toBe(before)
  }
  await turn.waitFor()
}

beforeAll(async () => {
  gm = await hostSalt(browser, server.url)
  desk = await join('Corin', 'Corin Vey', {
    viewport: { width: 1100, height: 800 },
    colorScheme: 'light',
  })
  phone = await join('Bram', 'Bram Alder', {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  })
  await phone.getByRole('button', { name: 'Map', exact: true }).tap()
  // Whoever joins the fight is called by the name that they have by then.
  const people = gm.getByRole('button', { name: /^At the table/ })
  await people.click()
  for (const name of ['Corin Vey', 'Bram Alder']) await gm.getByText(name).waitFor()
  await people.click()
  await gm.getByRole('button', { name: 'Encounter', exact: true }).click()
  panel = gm.getByRole('complementary', { name: 'Encounter' })
})

test('the GM builds a fight from the bestiary and by hand, and everybody sees whose turn it is', async () => {
  await panel.getByRole('button', { name: 'Add the party' }).click()
  await add('Wolf', 2)
  await panel.getByRole('button', { name: /^\+ Make your own/ }).click()
  const maker = panel.getByRole('region', { name: 'Make a creature' })
  await maker.getByLabel('Name', { exact: true }).fill('Mill Giant')
  await maker.getByLabel('To hit').fill('30')
  await maker.getByLabel('Damage dice').fill('a lot')
  await maker.getByRole('button', { name: 'Save creature' }).click()
  await panel.getByText('Nothing saved').waitFor()
  await maker.getByLabel('Damage dice').fill('20d20')
  expect(await barriers(gm)).toEqual([])
  await maker.getByLabel('To hit').press('Enter')
  await maker.waitFor({ state: 'detached' })
  await add('Mill Giant', 1, 'Mill Giant · yours')
  await panel.getByRole('button', { name: 'Roll initiative' }).click()

  const first = await bar(gm).getByRole('listitem').first().getByRole('button').textContent()
  for (const page of [desk, phone]) {
    await bar(page).getByText('Round 1').waitFor()
    expect(await bar(page).getByRole('listitem').count()).toBe(5)
    expect(await bar(page).textContent()).not.toMatch(/AC|\/11/)
  }
  expect(first).toMatch(/AC/)
})

test('whoever has the turn is called to it, puts a condition on a foe and passes the turn on', async () => {
  await passTo('Bram Alder')
  await phone.getByRole('alert').getByText('Your turn!').waitFor()
  expect(await phone.title()).toMatch(/^▶ Your turn — /)
  expect(await bar(desk).getByRole('button', { name: 'End turn' }).count()).toBe(0)

  await chip(phone, 'Wolf 2').tap()
  await phone.getByRole('button', { name: '+ effect' }).tap()
  await phone.getByLabel('Condition or effect').selectOption('Prone')
  expect(await barriers(phone)).toEqual([])
  await phone.getByRole('button', { name: 'Add', exact: true }).tap()
  for (const page of [gm, desk]) await bar(page).getByText('Prone').waitFor()
  // Its own cross takes it off and leaves the target.
  await phone.getByRole('button', { name: 'Remove Prone' }).tap()
  await bar(gm).getByText('Prone').waitFor({ state: 'detached' })
  await bar(phone).getByText('Target: Wolf 2').waitFor()

  await phone.getByRole('button', { name: 'End turn' }).tap()
  await expect.poll(() => phone.title()).not.toMatch(/Your turn/)
})

test('whoever ends a turn by keyboard goes on from the fight', async () => {
  await passTo('Corin Vey')
  const end = bar(desk).getByRole('button', { name: 'End turn' })
  await end.press('Enter')
  await end.waitFor({ state: 'detached' })
  await bar(desk).locator(':focus').waitFor()
})

test('a reaction is one press and a word away, and can be taken back', async () => {
  await bar(desk)
    .getByRole('button', { name: /Reaction/ })
    .click()
  await desk.keyboard.type('Uncanny Dodge')
  await desk.keyboard.press('Enter')
  await gm.getByText('Corin Vey uses their Reaction: Uncanny Dodge').waitFor()
  await bar(desk).getByRole('button', { name: 'Reaction used' }).click()
  await bar(desk).getByRole('button', { name: '⚡ Reaction' }).waitFor()
  expect(await barriers(desk)).toEqual([])
})

test('creatures from elsewhere are pasted in, and what the GM makes of their hit points all can see', async () => {
  await panel.getByRole('button', { name: /^\+ Make your own/ }).click()
  const paste = panel.getByLabel('Or paste creatures as JSON')
  await paste.fill('{ "name": "Paper Dragon" ')
  await panel.getByRole('button', { name: 'Import' }).click()
  await panel.getByText(/^That isn’t valid JSON: /).waitFor()
  await paste.fill('{ "name": "Paper Dragon", "hp": 7 }')
  await panel.getByRole('button', { name: 'Import' }).click()
  await panel.getByText('1 creature(s) saved.').waitFor()
  await add('Paper Dragon', 1, 'Paper Dragon · yours')

  const points = card('Paper Dragon').getByLabel('HP / 7')
  await points.fill('')
  await points.press('Enter')
  expect(await points.inputValue()).toBe('7')
  await points.fill('0')
  await points.press('Enter')
  await chip(desk, 'Paper Dragon').getByText('Down').waitFor()
  await panel.getByRole('button', { name: 'Remove Paper Dragon' }).click()
  await chip(desk, 'Paper Dragon').waitFor({ state: 'detached' })
})

test('a blow that lands brings somebody down, who rolls a death save and gets up again', async () => {
  const giant = card('Mill Giant')
  const [attack, damage] = ['Attack +30', /^Damage/].map((name) =>
    giant.getByRole('button', { name }),
  )
  await chip(gm, 'Bram Alder').click()
  await damage?.click()
  await panel.getByText('Roll the attack against Bram Alder first').waitFor()
  // A natural 1 always misses.
  const hit = panel.getByText(/^→ Bram Alder · (critical )?hit/)
  await expect
    .poll(async () => {
      await attack?.click()
      await gm.waitForTimeout(500)
      return hit.isVisible()
    })
    .toBe(true)
  await damage?.click()
  await gm.getByText('Bram Alder is down.').waitFor()
  expect(await barriers(gm)).toEqual([])

  await phone.getByRole('button', { name: 'Character', exact: true }).tap()
  await phone.getByRole('button', { name: /Death save/ }).tap()
  await gm
    .getByRole('log')
    .getByText(/^Death save/)
    .waitFor()
  await phone.getByRole('button', { name: 'Heal one' }).tap()
  await chip(gm, 'Bram Alder').getByText(/^1\//).waitFor()
})

test('a potion heals a creature of the GM’s only after a question, and a companion at once', async () => {
  await desk.getByRole('tab', { name: 'Gear' }).click()
  const gear = desk.getByRole('region', { name: 'Inventory' })
  await gear.getByRole('button', { name: '+ Add' }).click()
  await gear.getByLabel('Search').fill('potion of healing')
  await gear.getByRole('button', { name: 'Add', exact: true }).first().click()
  await gear.getByRole('button', { name: 'Done' }).click()
  desk.once('dialog', (asked) => asked.dismiss())
  for (const name of ['Wolf 1', 'Bram Alder']) {
    await chip(desk, name).click()
    await gear.getByRole('button', { name: /^Drink/ }).click()
  }
  const drunk = gm.getByRole('log').getByRole('article').filter({ hasText: 'Drink' })
  await drunk.getByText('→ Bram Alder').waitFor()
  expect(await drunk.count()).toBe(1)
})

test('with twenty more in the fight the map keeps its room, and whoever has the turn is in sight', async () => {
  await add('Bandit', 20)
  await phone.getByRole('button', { name: 'Map', exact: true }).tap()
  await passTo('Bandit 1')
  for (const page of [gm, desk, phone]) {
    const map = await page.getByRole('group', { name: 'The map on the table' }).boundingBox()
    expect(map?.height).toBeGreaterThan((page.viewportSize()?.height ?? Infinity) / 3)
    const [list, turn] = await Promise.all([
      bar(page).getByRole('list').boundingBox(),
      bar(page)
        .getByRole('listitem')
        .filter({ has: page.getByText('Bandit 1', { exact: true }) })
        .boundingBox(),
    ])
    expect(turn?.x).toBeGreaterThanOrEqual(list?.x ?? Infinity)
    expect(turn?.y).toBeGreaterThanOrEqual(list?.y ?? Infinity)
    expect((turn?.x ?? Infinity) + (turn?.width ?? 0)).toBeLessThanOrEqual(
      (list?.x ?? 0) + (list?.width ?? 0),
    )
    expect((turn?.y ?? Infinity) + (turn?.height ?? 0)).toBeLessThanOrEqual(
      (list?.y ?? 0) + (list?.height ?? 0),
    )
  }
})

test('a creature that is put on the map is the one in the fight, also where two have one name there', async () => {
  const swarm = 'Swarm of Venomous Snakes'
  await add(swarm, 2)
  await gm.getByRole('button', { name: 'Tokens', exact: true }).click()
  const tray = gm.getByRole('region', { name: 'Tokens' })
  const suggested = tray.locator(`option[value="${swarm}"]`)
  await tray.getByLabel('Name').fill(swarm.toLowerCase())
  for (const left of [1, 0]) {
    await tray.getByRole('button', { name: 'Put it on the map' }).click()
    await expect.poll(() => suggested.count()).toBe(left)
  }
  const map = gm.getByRole('group', { name: 'The map on the table' })
  await tray.getByLabel('Name').fill('bandit')
  await tray.getByRole('button', { name: 'Put it on the map' }).click()
  await map.getByRole('button', { name: 'Bandit 1', exact: true }).waitFor()
  for (const [at, token] of (await map.getByRole('button', { name: swarm }).all()).entries()) {
    await token.press('Enter')
    await bar(gm)
      .getByText(`Target: ${swarm} ${at + 1}`)
      .waitFor()
  }
})

test('players hear of a secret roll without its numbers, and the fight ends for all once the GM says yes', async () => {
  for (const name of ['Roll initiative', 'End']) {
    gm.once('dialog', (asked) => asked.dismiss())
    await panel.getByRole('button', { name, exact: true }).click()
  }
  await gm.getByRole('switch', { name: 'Hidden roll' }).click()
  await gm.getByTitle('Roll 1d100').click()
  await desk.getByRole('log').getByText('rolled in secret').waitFor()
  expect(await desk.getByRole('log').getByText('1d100').count()).toBe(0)

  expect(await bar(desk).count()).toBe(1)
  expect(await desk.getByRole('log').getByText('rolled initiative').count()).toBe(1)
  gm.once('dialog', (asked) => asked.accept())
  await panel.getByRole('button', { name: 'End', exact: true }).click()
  for (const page of [gm, desk, phone]) await bar(page).waitFor({ state: 'detached' })
  expect(browser.faults).toEqual([])
})
