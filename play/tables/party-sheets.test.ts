import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'
import type { PartyEntry } from '../../protocol/index.ts'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import type { Player } from '../../tests/player.ts'
import { hero } from '../../tools/srd/test-hero.ts'

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
})
afterAll(() => tables.close())

const { character } = hero({ class: 'wizard', level: 3 })

/** Ann hosts a table at which so many have made a character. */
async function campaign(roomId: string, heroes: number): Promise<{ gm: Player; party: Player[] }> {
  const gm = await tables.sitDown('Ann', { roomId, systemId: 'srd-5-2' })
  const party: Player[] = []
  for (let i = 1; i <= heroes; i++) {
    const player = await tables.sitDown(`Bo ${i}`, { roomId })
    await player.ask('character:save', { character: { ...character, name: `Hero ${i}` } })
    party.push(player)
  }
  await gm.ask('room:heard')
  return { gm, party }
}

const namesOf = (party: unknown) =>
  (party as PartyEntry[]).flatMap(({ character }) => character?.name ?? [])

/** As a page asks, until it has everything. */
async function answers(gm: Player): Promise<string[][]> {
  const { party, left } = await gm.ask('gm:party', { asksOn: true })
  return [namesOf(party), ...(left ? await answers(gm) : [])]
}

test('who has only sat down has made nothing, until they write something on their sheet', async () => {
  const { gm } = await campaign('porch', 0)
  const cy = await tables.sitDown('Cy', { roomId: 'porch' })
  const { character: blank } = await cy.ask('character:save', { character: null })
  const theirs = async () => ((await gm.ask('gm:party')).party as PartyEntry[])[1]
  expect(await theirs()).toMatchObject({ player: 'Cy', isBlank: true })
  const fields = { ...Object(blank).fields, notes: 'Afraid of owls' }
  await cy.ask('character:save', { character: { ...Object(blank), fields } })
  expect(await theirs()).toMatchObject({ character: { fields } })
  expect(await theirs()).not.toHaveProperty('isBlank')
  // A hero without a name rests like the others.
  await gm.until(() => gm.last('players')?.[1]?.character === 'New Character')
})

test('a large party comes one by one, and later only whose character has changed', async () => {
  const { gm, party } = await campaign('hall', 8)
  const again = await tables.sitDown('Ann', { roomId: 'hall', token: gm.token })
  const whole = Array.from({ length: 8 }, (_, i) => `Hero ${i + 1}`)
  const first = await answers(again)
  expect(first.flat()).toEqual(whole)
  expect(first[0]).toHaveLength(1)
  expect(await answers(again)).toEqual([[]])

  await party[4]?.ask('character:save', { character: { ...character, name: 'Owl' } })
  await again.until(() => again.last('party:update')?.character?.name === 'Owl')
  expect(await answers(again)).toEqual([[]])

  // Whoever was shown out is forgotten on both sides.
  const out = party[2]
  await again.ask('gm:moderate', { action: 'kick', seatId: out?.reply.you.id })
  expect(await answers(again)).toEqual([[]])
  await tables.sitDown('Bo 3', { roomId: 'hall', token: out?.token })
  expect(await answers(again)).toEqual([['Hero 3']])
})

test('a friend who comes and goes doesn’t keep the others’ sheets from the GM', async () => {
  const { gm, party } = await campaign('ferry', 3)
  const again = await tables.sitDown('Ann', { roomId: 'ferry', token: gm.token })
  const next = async () => namesOf((await again.ask('gm:party', { asksOn: true })).party)
  expect(await next()).toEqual(['Hero 1'])
  party[0]?.say('leave')
  await again.until(() => again.last('players')?.[1]?.online === false)
  expect(await next()).toEqual(['Hero 2'])
})

test('whoever asks for the party is answered everybody each time, while others are heard', async () => {
  const { gm, party } = await campaign('barn', 8)
  const { resolveCharacter } = tables.core
  onTestFinished(() => void Object.assign(tables.core, { resolveCharacter }))
  const slowly: typeof resolveCharacter = (...whose) => {
    for (const start = performance.now(); performance.now() - start < 10; );
    return resolveCharacter(...whose)
  }
  Object.assign(tables.core, { resolveCharacter: slowly })
  const order: string[] = []
  const whole = gm.ask('gm:party').finally(() => order.push('everybody'))
  await party[0]?.ask('room:heard').finally(() => order.push('a player'))
  expect(namesOf((await whole).party)).toHaveLength(8)
  expect(order).toEqual(['a player', 'everybody'])
  expect(namesOf((await gm.ask('gm:party')).party)).toHaveLength(8)
})

test('a page that missed an answer is sent everybody again', async () => {
  const { gm } = await campaign('loft', 8)
  const rest = async () => (await answers(gm)).flat()
  const first = namesOf((await gm.ask('gm:party', { asksOn: true, missed: true })).party)
  expect([...first, ...(await rest())]).toHaveLength(8)
  expect(await rest()).toEqual([])
})
