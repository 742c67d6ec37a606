// A game system of one's own, from its name to the first roll at a table, as a GM makes it who never saw a file.
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { TERMS } from '../ground/language/terms.ts'
import { editorKey } from '../ground/packs/editor-key.ts'
import { withEditorKey } from '../protocol/index.ts'
import { barriers, hostSalt } from './browser.ts'
import { removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'

/**
 * Opens the form with the key that belongs to this server's data. Without a key the page answers
 * with a message in place of the form, as the test of the printed address shows.
 */
const openEditor = () =>
  browser.open(withEditorKey(`${server.url}/?edit-system=start`, editorKey(server.data)))
/**
 * Ends at once when the words stand there already, so a caller that wants to see a change has to
 * pass through another status first.
 */
const status = (page: Page, words: string) => page.getByRole('status').getByText(words).waitFor()
/**
 * Finds the entry by the name it has now: after a rename it must be asked for by the new one. The
 * exact match keeps "Luck" from standing for "Lucky" too.
 */
const key = (page: Page, entry: string) =>
  page.getByRole('group', { name: entry, exact: true }).locator('code').textContent()

const saveButton = (page: Page) => page.getByRole('button', { name: 'Save', exact: true })
const save = (page: Page) => saveButton(page).click()

/** Adds an entry and names it, where the caret is put by itself. */
async function add(page: Page, what: string, name: string) {
  // The letters go to whatever has the focus, so this fails if a new entry doesn't put the caret
  // into its own name box.
  await page.getByRole('button', { name: `+ Add ${what}`, exact: true }).click()
  await page.keyboard.type(name)
  // A locator searches anew at each use. Once the entry is renamed this one finds nothing, and the
  // caller has to look the group up again.
  return page.getByRole('group', { name, exact: true })
}

/** What the form has no boxes for, as somebody writes it into the file. */
const BY_HAND = {
  lists: [
    {
      key: 'weapons',
      name: 'Weapons',
      catalog: 'weapons',
      columns: [
        { key: 'name', name: 'Name' },
        { key: 'harm', name: 'Harm', type: 'dice' },
      ],
      rolls: [{ key: 'harm', name: 'Harm', formula: '{harm} + fortune', damage: true }],
    },
  ],
  catalogs: { weapons: [{ key: 'harpoon', name: 'Harpoon', harm: '1d6' }] },
}

/**
 * Takes a harpoon from the catalog and rolls its harm. It serves both the preview, where the press
 * only brings a note, and the real table, where it ends in the log.
 */
async function throwHarpoon(page: Page) {
  const weapons = page.getByRole('region', { name: 'Weapons' })
  await weapons.getByRole('button', { name: '+ Add' }).click()
  // Exact, because the "+ Add" button has this word in its name as well.
  await weapons.getByRole('button', { name: 'Add', exact: true }).click()
  await weapons.getByRole('button', { name: 'Done' }).click()
  await weapons.getByRole('button', { name: /^Harm/ }).click()
}

// The way that is picked on the first screen decides which formula a new roll starts with, and
// `thrown` is that formula: one die plus the modifier, or as many d6 as the modifier says. The two
// names differ, so that each run can find its own game when it is hosted at the end.
test.each([
  { name: 'Lanternfall', way: 'Roll one die and add a number', thrown: '1d20 + {attributeMod}' },
  {
    name: 'Nine Embers',
    way: 'Roll a handful of dice and count the hits',
    thrown: '{attributeMod}d6',
  },
])('$name is made in the form, tried on its sheet, and played', async ({ name, way, thrown }) => {
  const page = await openEditor()
  // Pressed without a name first: this must bring the hint and leave the form open to be filled
  // in.
  await page.getByRole('button', { name: 'Make it' }).click()
  await page.getByText('Give it a name first.').waitFor()
  await page.getByLabel('What’s it called?').fill(name)
  await page.getByRole('radio', { name: way }).click()
  await page.getByRole('button', { name: 'Make it' }).click()
  await status(page, 'Saved and working')

  const luck = await add(page, 'ability', 'Maximum luck')
  // A decimal comma is taken for a point, and the box shows it so.
  await luck.getByLabel('Starts at').fill('1,5')
  expect(await luck.getByLabel('Starts at').inputValue()).toBe('1.5')
  const calling = await add(page, 'detail', 'Calling')
  await calling.getByLabel('Kind').selectOption('Pick from a list')
  const choices = calling.getByLabel('Choices, separated by commas')
  await choices.fill('')
  // Typed key by key, since the trouble would come between the letters: a box that is written anew
  // from the parsed choices would lose the comma just typed, and the space within "Old hand".
  await choices.pressSequentially('Keeper, Old hand,')
  expect(await choices.inputValue()).toBe('Keeper, Old hand,')
  const fortune = await add(page, 'number', 'Fortune')
  const sum = fortune.getByLabel('How Fortune is worked out')
  await sum.fill('1 + ')
  // The button puts the key where the caret was and hands the focus back to the sum. Otherwise the
  // " * 2" that is typed next would land elsewhere.
  await page.getByRole('button', { name: 'maximumLuck' }).click()
  await page.keyboard.type(' * 2')
  expect(await sum.inputValue()).toBe('1 + maximumLuck * 2')
  const dare = await add(page, 'roll', 'Dare')
  expect(await dare.getByLabel('What Dare throws').inputValue()).toBe(thrown)

  const preview = page.getByRole('complementary', { name: 'Character sheet' })
  await preview.getByLabel('Calling').selectOption('Old hand')
  await preview.getByLabel('Maximum luck score').fill('4')
  // The sum is 1 + maximumLuck * 2, so a score of 4 gives 1 + 8 = 9.
  await preview.getByText('Fortune').locator('..').getByText('9').waitFor()
  await preview.getByRole('tab', { name: 'Notes' }).click()
  await preview.getByRole('textbox', { name: 'Notes' }).fill('Owes the ferryman.')
  await preview.getByRole('tab', { name: 'Character' }).click()
  expect(await barriers(page)).toEqual([])

  // One letter is missing, so the name is unknown. The problem is counted in the status and told
  // at the entry itself, saving is barred, and the preview keeps the last rules that worked.
  await sum.fill('maximumLuk')
  await status(page, '1 thing to fix')
  await fortune.getByText(/"maximumLuk", which this pack never defines/).waitFor()
  expect(await saveButton(page).isDisabled()).toBe(true)
  await page.getByText(/^Showing the last version that worked/).waitFor()
  // The dark colours are looked at while the problem is still on the page, so that its message is
  // checked in them too. The wait for the theme keeps the check from running on the light page.
  await page.emulateMedia({ colorScheme: 'dark' })
  await page.locator('[data-theme=dark]').waitFor()
  expect(await barriers(page)).toEqual([])
  await sum.fill('maximumLuck * 2')
  await status(page, 'Works — not saved yet')
  const gamble = await add(page, 'roll', 'Gamble')
  await gamble.getByLabel('What Gamble throws').fill('3d4')
  await preview.getByRole('button', { name: 'Gamble' }).waitFor()
  // A roll that nothing on the sheet uses is worth a hint but is no error: its button leaves the
  // preview, and the game may still be saved.
  await gamble.getByLabel('For skills').uncheck()
  await gamble.getByText(/^Nothing on the sheet rolls this\./).waitFor()
  await preview.getByRole('button', { name: 'Gamble' }).waitFor({ state: 'detached' })
  // Ticked again because the table at the end presses both Gamble and Stealth, and looks for 3d4
  // in its log.
  await gamble.getByLabel('For skills').check()
  await save(page)
  await page.getByText('Saved — any game you’re hosting has the new rules now.').waitFor()
  // The entry has been saved, so its key stays "fortune" under the new name. The formula in
  // BY_HAND counts on that key.
  await page.getByRole('group', { name: 'Fortune' }).getByLabel('Name').fill('Fate')
  expect(await key(page, 'Fate')).toBe('fortune')

  // Once the game is made, its id stands in the address in place of "start", and names its file
  // too.
  const id = new URL(page.url()).searchParams.get('edit-system')
  const file = join(server.data, 'systems', `${id}.system.json`)
  const pack = JSON.parse(readFileSync(file, 'utf8'))
  // The list needs a section on the first tab to be seen on the sheet. BY_HAND is spread last, so
  // its lists and catalogs replace those of the pack as a whole.
  pack.sheet.tabs[0].sections.push({ type: 'list', list: 'weapons' })
  writeFileSync(file, JSON.stringify({ ...pack, ...BY_HAND }))
  // The rename to Fate was not saved, and the reload drops it. Should the page ask about that, the
  // answer is yes.
  page.on('dialog', (dialog) => dialog.accept())
  await page.reload()
  await status(page, 'Saved and working')
  await throwHarpoon(page)
  await page.getByText('Rolls are made at the table — this is a preview of the sheet.').waitFor()
  // A change made in the form is saved over the file written by hand. The lists it has no boxes
  // for must outlive that, which the harpoon at the table proves.
  await page.getByLabel('Made by').fill('Ada')
  await save(page)
  await status(page, 'Saved and working')

  const table = await hostSalt(browser, server.url, `${name} (made here)`)
  await table.getByLabel('Calling').selectOption('Old hand')
  await table.getByRole('button', { name: 'Gamble' }).click()
  await table.getByRole('button', { name: /^Stealth/ }).click()
  await table.getByRole('log').getByText('3d4').waitFor()
  await throwHarpoon(table)
  await table.getByRole('log').getByText('Harpoon · Harm').waitFor()
  // The list is one for the whole browser, so a fault noted by an earlier test would show here as
  // well. That is why the test with the refused save empties it.
  expect(browser.faults).toEqual([])
})

test('an answer that comes late says nothing about what was typed since', async () => {
  const page = await openEditor()
  await page.getByLabel('What’s it called?').fill('Slow Tides')
  await page.getByRole('button', { name: 'Make it' }).click()
  await status(page, 'Saved and working')
  const checks: Route[] = []
  // The questions are kept and not passed on, so the page waits for its answers until the test
  // lets them go.
  await page.route('**/api/editor/check', (route) => void checks.push(route))
  const sum = page.getByLabel('How Defense is worked out')
  await sum.fill('10 + nothing')
  // The second text is typed only when the first question is out. Typed sooner, both could end in
  // a single check, and there would be no late answer.
  await expect.poll(() => checks.length).toBe(1)
  await sum.fill('12')
  await expect.poll(() => checks.length).toBe(2)
  // The newer question, about 12, is answered first, and the one about "10 + nothing" last. Each
  // answer is awaited to its end before the next is let go, so the order is certain.
  for (const check of checks.reverse()) {
    // The wait is set up before the request goes on, or a quick answer could be missed.
    const answered = page.waitForResponse('**/api/editor/check')
    await check.continue()
    await (await answered).finished()
  }
  // If the late answer counted, the page would now speak of the old sum and not of 12.
  await page.getByText('Defense').locator('..').getByText('12').waitFor()
  await status(page, 'Works — not saved yet')
})

test('quick hands lose no letter and no press, and put no name into another sum', async () => {
  const page = await openEditor()
  // The address calls the first screen so too.
  await page.getByLabel('What’s it called?').fill('Start')
  await page.getByRole('button', { name: 'Make it' }).click()
  await status(page, 'Saved and working')

  const luck = (await add(page, 'ability', 'Luck')).getByLabel('Name')
  // Leaving the box and coming back must keep the caret behind the last letter: the y makes "Luck"
  // into "Lucky", and not "yLuck".
  await luck.blur()
  await luck.focus()
  await page.keyboard.type('y')
  await page.getByRole('group', { name: 'Lucky' }).waitFor()

  const defense = page.getByLabel('How Defense is worked out')
  await defense.fill('10 + ')
  // Removing an entry comes between the sum and the name that is meant for it. The name must still
  // land in Defense, behind "10 + ".
  await page.getByRole('button', { name: 'Remove Mind Modifier' }).click()
  await page.getByRole('button', { name: 'lucky', exact: true }).click()
  expect(await defense.inputValue()).toBe('10 + lucky')

  // Every entry has a box called "Name"; the first on the page is that of the game.
  const name = page.getByLabel('Name', { exact: true }).first()
  await name.fill(TERMS[0]?.term ?? '')
  // Save is pressed before the check has answered, so the button isn't barred yet and the server
  // itself has to refuse. The problem must be shown after both answers, and the button barred.
  const checked = page.waitForResponse('**/api/editor/check')
  await save(page)
  await (await checked).finished()
  const refused = page.getByRole('listitem').getByText(/^That game name can’t/)
  await refused.waitFor()
  expect(await saveButton(page).isDisabled()).toBe(true)
  await name.fill('Start')
  await add(page, 'pool', 'Grit')
  await refused.waitFor({ state: 'detached' })

  // The save is held back so that a skill can be added while it is under way.
  const saves: Route[] = []
  await page.route('**/api/editor/save', (route) => void saves.push(route))
  await save(page)
  // A change that is taken in after the save would put its note away.
  await (await add(page, 'skill', 'Sail')).waitFor()
  await expect.poll(() => saves.length).toBe(1)
  await saves[0]?.continue()
  await page.getByText(/^Saved — any game/).waitFor()
  // Grit was part of the save, so its key stays "grit" when it becomes Nerve. Sail came after the
  // save had been sent, so its key still follows the name and becomes "skills.sailing.mod".
  await page.getByRole('group', { name: 'Sail' }).getByLabel('Name').fill('Sailing')
  await page.getByRole('group', { name: 'Grit' }).getByLabel('Name').fill('Nerve')
  await page.getByRole('group', { name: 'Nerve' }).waitFor()
  expect([await key(page, 'Sailing'), await key(page, 'Nerve')]).toEqual([
    'skills.sailing.mod',
    'grit',
  ])
  // The browser notes the save that was refused.
  expect(browser.faults.splice(0)).toEqual([expect.stringContaining('422')])
})

test('the address that the server prints opens the editor for good, and is no invitation to it', async () => {
  const own = await startServer()
  const [, printed = ''] = /On this machine: +(\S+)/.exec(own.printed()) ?? []
  const home = `http://localhost:${own.port}/`
  const stranger = await browser.open(`${home}?edit-system=start`)
  await stranger.getByText(/open the address for this machine that it printed/).waitFor()

  const page = await browser.open(printed)
  await page.getByLabel('Your name').waitFor()
  // The key is gone from the address once the page is open, so copying the address doesn't pass it
  // on.
  expect(page.url()).toBe(home)
  // Pasted where the page is open already.
  await Promise.all([page.waitForEvent('load'), page.goto(printed)])
  expect(page.url()).toBe(home)

  await Promise.all([stranger.close(), page.close()])
  await own.stop()
  // The same data and the same port: what the browser has kept for this address must still be good
  // after the server starts again.
  const again = await startServer({ data: own.data, port: own.port })
  // A new page in the same context shares what the first one stored. Its address has no key, so
  // the form can open only by what was kept.
  const later = await page.context().newPage()
  await later.goto(`${home}?edit-system=start`)
  await later.getByRole('button', { name: 'Make it' }).waitFor()
  await later.close()
  await again.stop()
  removeData(own)
})

test('whoever comes by another name of the computer is told where the editor opens, and nothing opens a table', async () => {
  // Names that end in "localhost" lead back to this machine, but to the browser this is another
  // origin than 127.0.0.1.
  const page = await browser.open(
    `${server.url.replace('127.0.0.1', 'games.localhost')}/?edit-system=start`,
  )
  await page.getByText(/opens on the computer that hosts your games/).waitFor()
  // Without the assets and the icon, one question is left: whether the editor is allowed here. A
  // request made for a table would stand beside it and fail the test.
  const asked = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname),
  )
  expect(asked.filter((path) => !/^\/(assets\/|icon)/.test(path))).toEqual(['/api/editor/allowed'])
  await page.getByRole('link', { name: 'Back to the games' }).click()
  await page.getByLabel('Your name').waitFor()
})

test('a copy of an installed game is changed and played, and the original stays', async () => {
  const page = await openEditor()
  await page.getByRole('button', { name: 'Make a copy of SRD 5.2' }).click()
  await status(page, 'Saved and working')
  const strength = page.getByRole('group', { name: 'Strength', exact: true })
  await strength.getByLabel('Name').fill('Brawn')
  await status(page, 'Works — not saved yet')
  // With the old name back, the game equals what was saved, and the status says so without another
  // save.
  await page.getByRole('group', { name: 'Brawn' }).getByLabel('Name').fill('Strength')
  await status(page, 'Saved and working')
  await strength.getByLabel('Name').fill('Brawn')
  await page.getByLabel('Made by').fill('Wre')
  await status(page, 'Works — not saved yet')
  // Whoever presses at once saves the last letter too.
  await page.keyboard.press('n')
  // No wait between the last letter and Enter. That the "n" was saved shows further down, where
  // "Made by" reads "Wren".
  await saveButton(page).focus()
  await page.keyboard.press('Enter')
  await status(page, 'Saved and working')
  await page.getByRole('button', { name: '← Your games' }).click()

  const table = await hostSalt(browser, server.url, 'SRD 5.2 (my version) (made here)')
  await table.getByRole('tab', { name: 'Checks' }).click()
  await table.getByLabel('Brawn score').waitFor()
  expect(browser.faults).toEqual([])

  await page.getByRole('button', { name: 'Edit SRD 5.2 (my version)' }).click()
  await status(page, 'Saved and working')
  expect(await page.getByLabel('Made by').inputValue()).toBe('Wren')
  await page.context().setOffline(true)
  await page.getByLabel('Made by').fill('Ada')
  await status(page, 'Couldn’t check it just now — is the app still running?')
  expect(await saveButton(page).isDisabled()).toBe(true)
  await page.context().setOffline(false)
  // Nothing was typed since the connection came back: the page has to ask again by itself.
  await status(page, 'Works — not saved yet')

  // Written into the file while the form is open.
  const file = join(server.data, 'systems', 'srd-5-2-mine.system.json')
  writeFileSync(file, JSON.stringify({ ...JSON.parse(readFileSync(file, 'utf8')), ...BY_HAND }))
  // Reads the file anew each time. BY_HAND has a single list, while the SRD copy has more, so the
  // count tells whose version is in the file.
  const isByHand = () => JSON.parse(readFileSync(file, 'utf8')).lists.length === 1
  // Said no to: the file stays as it was written by hand, and the page tells why it wasn't saved.
  // The answer has to be set up before the press, as Playwright dismisses a dialog that nobody
  // listens for.
  page.once('dialog', (question) => question.dismiss())
  await save(page)
  await page.getByText('This game was changed elsewhere since you opened it').waitFor()
  expect(isByHand()).toBe(true)
  // Said yes to: the form's version replaces the file, and the list written by hand goes with it.
  page.once('dialog', (question) => question.accept())
  await save(page)
  await status(page, 'Saved and working')
  expect(isByHand()).toBe(false)

  // On a narrow page the sheet gives way to the form and waits behind a tab of its own.
  await page.setViewportSize({ width: 760, height: 800 })
  const sheet = page.getByRole('complementary', { name: 'Character sheet' })
  expect(await sheet.isVisible()).toBe(false)
  await page.getByRole('tab', { name: 'The sheet' }).click()
  await sheet.waitFor()
  expect(await barriers(page)).toEqual([])
})
