// A player's own character, from the first press to the next level, as it is made at the table.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PartyEntry } from '../protocol/index.ts'
import { barriers } from './browser.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'
import { type Player, sitDown } from './player.ts'

let gm: Player
beforeAll(async () => {
  gm = await sitDown(server.url, 'Ada', { gameName: 'The Salt Cellar', systemId: 'srd-5-2' })
})
afterAll(async () => {
  gm?.close()
})

async function join(name: string, options = {}): Promise<Page> {
  const page = await browser.open(`${server.url}/game/table-1`, options)
  await page.getByLabel('Your name').fill(name)
  await page.getByRole('button', { name: 'Join The Salt Cellar' }).click()
  await page.getByRole('heading', { name: 'The Salt Cellar' }).waitFor()
  return page
}

const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

test('a player puts a condition and a picture on their character, and everybody sees both', async () => {
  const page = await join('Wren')
  const block = page.getByRole('region', { name: 'Conditions' })
  await block.getByRole('button', { name: '+ Add' }).click()
  const picker = block.getByRole('dialog', { name: 'Add an effect to you' })
  await picker.getByLabel('Condition or effect').selectOption('Poisoned')
  await picker.getByLabel('Note').fill('bad oysters')
  await picker.getByLabel('Rounds').fill('x2')
  expect(await barriers(page)).toEqual([])
  await picker.getByRole('button', { name: 'Add' }).click()
  await block.getByText('Poisoned: bad oysters2r').waitFor()
  await expect
    .poll(() => gm.last('encounter')?.combatants[0]?.effects)
    .toMatchObject([{ ref: 'poisoned', note: 'bad oysters', rounds: 2 }])
  await block.getByRole('button', { name: 'Remove Poisoned' }).click()
  await block.getByText('Nothing on you right now.').waitFor()

  const portrait = page.getByRole('button', { name: 'Choose a picture for your character' })
  await page.locator('input[type=file]').setInputFiles({
    name: `${'ü'.repeat(80)}.png`,
    mimeType: 'image/png',
    buffer: PIXEL,
  })
  await portrait.locator('img').waitFor()
  const wren = () => gm.last('players')?.find(({ name }) => name === 'Wren')
  await expect.poll(() => wren()?.portrait).toMatch(/\.png$/)
  expect(browser.faults).toEqual([])
})

test('a newcomer builds a wizard, looks at the map meanwhile, and keeps what came in that time', async () => {
  const page = await join('Elowen')
  const builder = page.getByRole('complementary', { name: 'Character builder' })
  const next = builder.getByRole('button', { name: 'Next' })
  await page.getByRole('button', { name: 'Start the builder' }).click()
  await builder.getByRole('radio', { name: 'Wizard' }).click()
  await next.click()
  await next.click()
  await builder.getByRole('radio', { name: 'Sage' }).click()
  await next.click()
  for (const [ability, score] of Object.entries({
    Strength: '8',
    Dexterity: '14',
    Constitution: '13',
    Intelligence: '15',
    Wisdom: '12',
  })) {
    await builder.getByLabel(ability, { exact: true }).selectOption(score)
  }
  await builder.getByText('Still without a score: Charisma.').waitFor()
  expect(await next.isDisabled()).toBe(true)

  await page.getByRole('button', { name: 'Character', exact: true }).click()
  await builder.waitFor({ state: 'hidden' })
  const seat = gm.last('players')?.find(({ name }) => name === 'Elowen')?.id
  const purse = { gp: 25 }
  expect(await gm.ask('party:give', { seatId: seat, purse })).toMatchObject({ ok: true })
  await page.getByRole('button', { name: 'Character', exact: true }).click()

  await builder.getByLabel('Charisma', { exact: true }).selectOption('10')
  await builder.getByTitle('Put +2 on Intelligence').click()
  await builder.getByTitle('Put +1 on Constitution').click()
  await next.click()
  await builder.getByRole('button', { name: 'Insight' }).click()
  await builder.getByRole('button', { name: 'Medicine' }).click()
  await next.click()
  await builder.getByLabel('Character name').fill('Elowen Marsh')
  await builder.getByRole('button', { name: 'Create character' }).click()

  await page.getByRole('complementary', { name: 'Character sheet' }).waitFor()
  const stored = async () => {
    const { party } = (await gm.ask('gm:party')) as { party: PartyEntry[] }
    return party.find(({ seatId }) => seatId === seat)
  }
  await expect
    .poll(async () => (await stored())?.character)
    .toMatchObject({
      name: 'Elowen Marsh',
      fields: { class: 'wizard', background: 'sage', ...purse },
      attributes: { str: 8, dex: 14, con: 14, int: 17, wis: 12, cha: 10 },
      skills: { arcana: { proficient: true }, insight: { proficient: true } },
    })

  for (const level of [2, 3]) {
    await page.getByRole('button', { name: 'Level Up' }).click()
    const dialog = page.getByRole('dialog', { name: 'Level up' })
    const take = dialog.getByRole('button', { name: 'Take 6 (4 + 2)' })
    if (level === 3) {
      expect(await take.isDisabled()).toBe(true)
      await dialog.getByLabel('Subclass').selectOption('Evoker')
    }
    await take.click()
    await dialog.waitFor({ state: 'detached' })
    await expect.poll(async () => (await stored())?.sheet?.leveling?.level).toBe(level)
  }
  expect((await stored())?.character?.fields.subclass).toBe('Evoker')

  // Who has begun to rebuild may need the sheet before they are done.
  page.once('dialog', (question) => question.accept())
  await page.getByRole('button', { name: 'Rebuild' }).click()
  await builder.getByRole('button', { name: 'Close character sheet' }).click()
  await page.getByRole('button', { name: 'Character', exact: true }).click()
  await page.getByRole('button', { name: 'Level Up' }).waitFor()
  expect(browser.faults).toEqual([])
})

test('a full list takes nothing more, and its catalog is left by its own button', async () => {
  const page = await join('Doran')
  const { party } = (await gm.ask('gm:party')) as { party: PartyEntry[] }
  const entry = party.find(({ player }) => player === 'Doran')
  const spoken = Array.from({ length: 19 }, (_, at) => ({ name: `Dialect ${at}` }))
  const character = { ...entry?.character, lists: { languages: spoken } }
  await gm.ask('gm:character:save', { seatId: entry?.seatId, character })
  await page.getByRole('tab', { name: 'Character' }).click()
  const languages = page.getByRole('region', { name: 'Languages' })
  await languages.getByText('Dialect 18').waitFor()
  await languages.getByRole('button', { name: '+ Add' }).click()
  await languages.getByRole('button', { name: 'Add', exact: true }).first().click()
  await expect.poll(() => languages.getByRole('button', { name: 'Done' }).isDisabled()).toBe(true)
  await languages.getByRole('button', { name: 'Close' }).click()
  expect(await languages.getByRole('button', { name: '+ Add' }).isDisabled()).toBe(true)
  await page.close()
})

/** Counts the parts of a side panel that are drawn again, as React's own tools for developers tell them. */
const COUNT_REDRAWS = `
  window.redrawn = 0
  const count = (part, before, inPanel) => {
    if (!before || part === before) return
    const isPart = typeof part.type !== 'string'
    inPanel ||= !isPart && part.memoizedProps.className === 'side-panel'
    if (inPanel && isPart && part.flags & 1) redrawn++
    if (part.child === before.child) return
    for (let each = part.child; each; each = each.sibling) count(each, each.alternate, inPanel)
  }
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_, { current }) => count(current, current.alternate, false),
    onCommitFiberUnmount() {},
  }`

test('whoever reads a sheet or builds a character is not held up by what others do', async () => {
  const page = await join('Corin')
  await page.context().addInitScript(COUNT_REDRAWS)
  await page.reload()
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await button('Raise Temporary HP').click()
  expect(await page.evaluate('redrawn')).toBeGreaterThan(0)

  const { token } = await gm.ask('map:token:add', { label: 'Wolf', x: 0.2, y: 0.2 })
  await gm.ask('gm:monster:custom', { creature: { name: 'Wolf' } })
  await gm.ask('gm:encounter:add', { key: 'customWolf', count: 2 })
  await gm.ask('gm:encounter:initiative')
  const redrawnWhileOthersPlay = async () => {
    // What was changed before has been saved by then.
    await page.waitForTimeout(500)
    await page.evaluate('redrawn = 0')
    await gm.ask('map:token:move', { ...Object(token), x: Math.random() })
    await gm.ask('gm:encounter:next')
    const words = `Is that all, ${Math.random()}?`
    gm.say('chat', { text: words })
    await page.getByText(words).waitFor()
    return page.evaluate('redrawn')
  }
  expect(await redrawnWhileOthersPlay()).toBe(0)
  await button('Start the builder').click()
  await page.getByRole('complementary', { name: 'Character builder' }).waitFor()
  expect(await redrawnWhileOthersPlay()).toBe(0)
})

test('a short rest waits until the player finishes it, whatever they press', async () => {
  const page = await join('Bram', { viewport: { width: 390, height: 844 } })
  const menu = page.getByRole('dialog', { name: 'Short Rest' })
  await expect.poll(() => gm.last('players')?.some(({ name }) => name === 'Bram')).toBe(true)
  const { party } = (await gm.ask('gm:party')) as { party: PartyEntry[] }
  const entry = party.find(({ player }) => player === 'Bram')
  const hurt = { ...entry?.character, resources: { hp: { value: 1 }, hitDice: { value: 1 } } }
  await gm.ask('gm:character:save', { seatId: entry?.seatId, character: hurt })
  await gm.ask('gm:rest', { kind: 'short', seatIds: [entry?.seatId] })

  await menu.waitFor()
  expect(await barriers(page)).toEqual([])
  for (let times = 0; times < 3; times++) await page.keyboard.press('Escape')
  await menu.getByRole('button', { name: 'Spend a Hit Die (d10)' }).click()
  await menu.getByText(/^Healed \+\d+\.$/).waitFor()
  expect(await menu.getByRole('button', { name: 'Spend a Hit Die (d10)' }).isDisabled()).toBe(true)
  await menu.getByRole('button', { name: 'Finish Short Rest' }).click()
  await menu.waitFor({ state: 'detached' })
  expect(browser.faults).toEqual([])
})
