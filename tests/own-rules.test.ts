// A campaign by rules that its GM goes on working on: no slip in them costs anybody anything.
import { mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fileFor } from '../ground/files/file-names.ts'
import { template } from '../ground/packs/template.ts'
import { hostSalt, joinSalt } from './browser.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { browser } from './own-browser.ts'
import { sitDown } from './player.ts'

/**
 * Rewrites a rules file under tables that use it and checks that nothing is lost. The server
 * watches a folder of its own, so a write reaches a running table, while a write between stop and
 * start is found on loading. The first test breaks the file's JSON and looks at pages; the second
 * keeps it valid but changes what fields mean, and uses bare clients. Both count on finding the
 * sound rules in the file and put them back.
 */
const data = mkdtempSync(join(tmpdir(), 'own-rules-'))
const file = join(data, 'systems', 'tides.system.json')
const tides = {
  ...template({ id: 'tides', name: 'Tides', pool: false }),
  combat: { hitPoints: 'health' },
}
/**
 * Spread over several lines, so that a message about a slip has a line to name. The same text
 * later restores the file.
 */
const rules = JSON.stringify(tides, null, 2)

let server: GameServer
/**
 * Without a port at first; a restart passes the old one, so that open pages find the server again.
 * The data folder stays the same, and the tables with it.
 */
const start = (port?: number) =>
  startServer({ data, env: { QUORVELL_WATCH_PACKS: '1' }, ...(port && { port }) })

beforeAll(async () => {
  mkdirSync(join(data, 'systems'))
  writeFileSync(file, rules)
  server = await start()
})
afterAll(async () => {
  await server?.stop()
  removeData({ data })
})

/**
 * Labels otherwise match in part and in either case, so “Name” would also find “Character name”.
 */
const field = (page: Page, name: string) => page.getByLabel(name, { exact: true })

test('a table whose own rules don’t load plays others meanwhile, and goes on by its own once they do', async () => {
  const gm = await hostSalt(browser, server.url, 'tides')
  const player = await joinSalt(browser, gm, 'Corin')
  // The rules have a box for it, and it is the name that stands over the sheet.
  await field(player, 'Name').fill('Corin Vey')
  await gm.getByRole('button', { name: /^At the table/ }).click()
  await gm.getByText('Corin Vey').waitFor()
  const id = new URL(gm.url()).pathname.replace('/game/', '')

  await server.stop()
  // A second comma before the key makes the file invalid JSON. The server is off, so it meets the
  // slip on starting.
  writeFileSync(file, rules.replace('"version"', ',"version"'))
  server = await start(server.port)
  await gm
    .getByText(
      /“tides”, doesn’t load, so it plays .+ for now\. tides\.system\.json has 1 problem \(line \d/,
    )
    .waitFor()
  await gm.reload()
  await gm.getByRole('button', { name: /^At the table/ }).click()
  expect(await gm.getByLabel('Rules').locator('option:checked').textContent()).toBe('tides')
  await player.getByText('Your character is safe').waitFor()
  // The rules played meanwhile show a fresh sheet; Corin Vey must not turn up in it, nor be lost
  // for it.
  await expect.poll(() => field(player, 'Character name').inputValue()).toBe('New Character')
  const saved = () => JSON.parse(readFileSync(fileFor(join(data, 'tables'), id), 'utf8'))
  await expect.poll(() => JSON.stringify(saved().log)).toContain('joined')
  // The table's file still names its own rules, not those that stand in for them. That is how it
  // can go back.
  expect(saved().systemId).toBe('tides')

  writeFileSync(file, rules)
  await expect.poll(() => field(player, 'Character name').inputValue()).toBe('Corin Vey')
  await gm.getByText('Tides works again').waitFor()
  await gm.getByText('“tides”, doesn’t load').waitFor({ state: 'detached' })
})

test('what new rules have no place for is named to the GM, and comes back with the old ones', async () => {
  const gm = await sitDown(server.url, 'Ada', { roomId: 'dunes', systemId: 'tides' })
  const bo = await sitDown(server.url, 'Bo', { roomId: 'dunes' })
  const notes = 'Owes the ferryman a song.'
  // Saving null serves as a way to read: the answer holds the character as it stands.
  const save = (character: object | null) => bo.ask('character:save', { character })
  const { character } = await save(null)
  await save({ ...Object(character), name: 'Mira', fields: { notes } })
  await gm.ask('gm:encounter:addParty')

  // Turns the notes from text into a number, so the ferryman's song has no place and the field
  // reads 0.
  const fields = tides.fields.map((each) =>
    each.key === 'notes' ? { ...each, type: 'number', default: 0 } : each,
  )
  // The new maximum shows up as maxHp in the fight, which proves that the reworked rules have
  // reached it.
  const resources = [{ ...tides.resources[0], max: '77' }]
  const reworked = JSON.stringify({ ...tides, fields, resources })
  writeFileSync(file, reworked)
  const line = 'Some of what Mira had is no longer in the rules of Tides.'
  await gm.until(() => JSON.stringify(gm.lines()).includes(line), line)
  const health = () => gm.last('encounter')?.combatants.map(({ maxHp }) => maxHp)
  await gm.until(() => health()?.includes(77) === true, 'of Mira’s health in the fight')
  // A rest under the new rules works on the character while its notes are set aside; they must
  // outlast that too.
  await gm.ask('gm:rest', { kind: 'long', seatIds: [bo.reply.you.id] })
  expect(await save(null)).toMatchObject({ character: { fields: { notes: 0 } } })

  writeFileSync(file, rules)
  const back = () => JSON.stringify(bo.last('character:changed')).includes(notes)
  await bo.until(back, 'that the notes are back')

  // The same, with rules that are mended while the server is off.
  writeFileSync(file, reworked)
  // The line from the first change is still in the log, so only a second one shows that this
  // change has arrived.
  await gm.until(
    () => gm.lines().filter((entry) => JSON.stringify(entry).includes(line)).length > 1,
  )
  await gm.ask('gm:rest', { kind: 'long', seatIds: [bo.reply.you.id] })
  await server.stop()
  writeFileSync(file, rules)
  server = await start(server.port)
  // The old token brings Bo back to the same seat, and so to Mira.
  const again = await sitDown(server.url, 'Bo', { roomId: 'dunes', token: bo.token })
  const own = () => again.ask('character:save', { character: null })
  await expect.poll(async () => JSON.stringify(await own())).toContain(notes)
  again.close()
})
