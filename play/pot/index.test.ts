import { Server } from 'socket.io'
import { beforeEach, expect, test, vi } from 'vitest'
import { blankCharacter, loadPack, resolveCharacter } from '../../engine/index.ts'
import type { Character, Pack } from '../../engine/types.ts'
import type { Core, Party, TableIo } from '../core.ts'
import { sit as sitAt } from '../map/fixtures/table.ts'
import { tellOwner } from '../sheet/change-character.ts'
import { emptyRoom, type Room, type Seat } from '../tables/room.ts'
import { makeParty } from './index.ts'

const COINS = [
  { field: 'pp', short: 'pp', name: 'Platinum', worth: 1000 },
  { field: 'gp', short: 'gp', name: 'Gold', worth: 100 },
  { field: 'ep', short: 'ep', name: 'Electrum', worth: 50, change: false },
  { field: 'sp', short: 'sp', name: 'Silver', worth: 10 },
  { field: 'cp', short: 'cp', name: 'Copper', worth: 1 },
]
const GAME = {
  id: 'harbour',
  name: 'Harbour',
  version: '1.0.0',
  attributes: [{ key: 'wit', name: 'Wit', default: 10 }],
  fields: [
    ...COINS.map(({ field, name }) => ({ key: field, name, type: 'number' })),
    { key: 'xp', name: 'Experience', type: 'number' },
  ],
  lists: [
    {
      key: 'gear',
      name: 'Gear',
      catalog: 'gear',
      maxRows: 3,
      columns: [
        { key: 'name', name: 'Name', type: 'text' },
        { key: 'quantity', name: 'How many', type: 'number', default: 1 },
        { key: 'description', name: 'About it', type: 'text' },
      ],
    },
    {
      key: 'arms',
      name: 'Arms',
      catalog: 'arms',
      columns: [{ key: 'name', name: 'Name', type: 'text' }],
    },
  ],
  catalogs: {
    gear: [
      { key: 'rope', name: 'Rope', cost: '15 cp' },
      { key: 'map', name: 'Old map', cost: 'Varies' },
    ],
    arms: [{ key: 'hook', name: 'Boat hook', cost: '1 gp' }],
  },
  currency: { denominations: COINS },
  experience: { field: 'xp' },
}

function load(game: Record<string, unknown>): Pack {
  const { pack, problems } = loadPack(JSON.stringify(game))
  if (!pack) throw new Error(problems.map(({ message }) => message).join('\n'))
  return pack
}

const harbour = load(GAME)
const { currency: _, experience: __, ...rest } = GAME
const plain = load({ ...rest, id: 'plain', lists: [] })

let party: Party
let room: Room
let gm: Seat
let ann: Seat
let bob: Seat
let log: string[]
let sent: { to: unknown[]; event: unknown; payload: unknown }[]
let told: string[]

beforeEach(() => {
  log = []
  sent = []
  told = []
  const io: TableIo = new Server()
  vi.spyOn(io.of('/').adapter, 'broadcast').mockImplementation(({ data }, { rooms }) => {
    sent.push({ to: [...rooms], event: data[0], payload: data[1] })
  })
  const core: Parameters<typeof makeParty>[0] = {
    io,
    packFor: (id) => [harbour, plain].find((pack) => pack.id === id) ?? null,
    resolveCharacter,
    publicSheet: (sheet) => sheet,
    saveTable: vi.fn<Core['saveTable']>(),
    tellOwner: (room, seat) => tellOwner(core, room, seat),
    notifyParty: (_room, seat) => told.push(seat.name),
    pushPlayers() {},
    gathered: (push) => push,
    pushRoom() {},
    hurtOf: () => null,
    get party() {
      return party
    },
    get encounters(): never {
      throw new Error('nobody fights here')
    },
    broadcast(_room, line) {
      if (line.type === 'system') log.push(line.text)
      return { ...line, id: 'line', at: 0 }
    },
  }
  party = makeParty(core)
  room = { ...emptyRoom('table'), systemId: 'harbour' }
  gm = sit('Gia', { isGM: true })
  ann = sit('Ann')
  bob = sit('Bob')
})

function sit(name: string, more: Partial<Seat> = {}): Seat {
  return sitAt(room, name, {
    id: name.toLowerCase(),
    socketId: `socket-${name}`,
    characters: { harbour: blankCharacter(harbour, { name: `${name} the Bold` }) },
    ...more,
  })
}

function characterOf(seat: Seat): Character {
  const character = seat.characters.harbour
  if (!character) throw new Error(`${seat.name} has no character`)
  return character
}

function carries(seat: Seat, fields: Record<string, unknown>, rows?: Character['lists'][string]) {
  const character = characterOf(seat)
  const lists = rows ? { ...character.lists, gear: rows } : character.lists
  seat.characters.harbour = { ...character, fields: { ...character.fields, ...fields }, lists }
}

const gearOf = (seat: Seat) => characterOf(seat).lists.gear
const fieldsOf = (seat: Seat) => characterOf(seat).fields
const lootIds = () => party.partyOf(room).loot.map((item) => item.id)

test('what is put in the pot is announced, kept and shown to every seat', () => {
  const found = { purse: { gp: '3', cp: 2, old: 9, sp: '1,000' }, name: ' Lantern ', quantity: 2.5 }
  expect(party.addToPot(room, ann, found)).toEqual({ ok: true })
  expect(log).toEqual(['Ann put 3 gp, 2 cp and 2 × Lantern in the party’s pot.'])
  const purse = { pp: 0, gp: 3, ep: 0, sp: 0, cp: 2 }
  const loot = [{ id: expect.any(String), ref: null, name: 'Lantern', quantity: 2, note: '' }]
  expect(sent).toMatchObject([
    { to: ['socket-Gia'], event: 'party:loot', payload: { purse, loot } },
    { to: ['socket-Ann', 'socket-Bob'], event: 'party:loot', payload: { purse, loot } },
  ])
  expect(party.addToPot(room, ann, { purse: { toString: 1 }, name: [] })).toEqual({
    error: 'Nothing to add.',
  })
})

test('a full pot takes coins and refuses things, with the coins beside them', () => {
  for (let made = 0; made < 200; made++) party.addToPot(room, ann, { ref: 'rope' })
  expect(new Set(lootIds()).size).toBe(200)
  expect(party.addToPot(room, ann, { name: 'Bell', purse: { gp: 30 } })).toEqual({
    error: 'The party’s pot is full — hand some of it out first.',
  })
  expect(party.view(room, false).purse.gp).toBe(0)
  party.addToPot(room, ann, { purse: { gp: 9_999_999 } })
  party.addToPot(room, ann, { purse: { gp: 5 } })
  expect(party.view(room, false).purse.gp).toBe(9_999_999)
})

test('a thing goes to the first who takes it, onto a changed copy of the sheet', () => {
  carries(ann, {}, [{ ref: 'rope' }])
  party.addToPot(room, bob, { ref: 'rope', quantity: 3 })
  party.addToPot(room, bob, { name: 'Idol', note: 'It hums.' })
  const [rope = '', idol = ''] = lootIds()
  const before = structuredClone(characterOf(ann))
  const stored = characterOf(ann)
  expect(party.takeFromPot(room, ann, { id: rope, listKey: undefined })).toEqual({ ok: true })
  expect(party.takeFromPot(room, bob, { id: rope, listKey: undefined })).toEqual({
    error: 'Somebody else already took that.',
  })
  party.takeFromPot(room, ann, { id: idol, listKey: {} })
  expect(gearOf(ann)).toEqual([
    { ref: 'rope', quantity: 4 },
    { name: 'Idol', description: 'It hums.' },
  ])
  expect(structuredClone(stored)).toEqual(before)
  expect(lootIds()).toEqual([])
  expect(told).toEqual(['Ann', 'Ann'])
  expect(sent.find(({ event }) => event === 'character:changed')).toMatchObject({
    to: ['socket-Ann'],
    payload: { character: { name: 'Ann the Bold' }, sheet: { name: 'Ann the Bold' } },
  })
})

test('a thing that a list’s books do not know keeps its name there', () => {
  party.addToPot(room, ann, { ref: 'hook', name: 'Boat hook' })
  const [id = ''] = lootIds()
  party.takeFromPot(room, ann, { id, listKey: 'gear' })
  expect(gearOf(ann)).toEqual([{ name: 'Boat hook' }])
})

test('what does not fit stays in the pot', () => {
  party.addToPot(room, ann, { ref: 'rope' })
  const [id = ''] = lootIds()
  carries(ann, {}, [{ ref: 'rope' }, { name: 'Bell' }, { name: 'Book' }])
  expect(party.takeFromPot(room, ann, { id, listKey: '' })).toEqual({
    error: 'Your inventory is full.',
  })
  bob.characters = {}
  expect(party.takeFromPot(room, bob, { id, listKey: '' })).toEqual({
    error: 'Make a character first.',
  })
  expect(lootIds()).toEqual([id])
  expect(party.dropFromPot(room, id)).toEqual({ ok: true })
  expect(party.dropFromPot(room, id)).toEqual({ error: 'It is not there any more.' })
})

test('the pot is split among those who have a purse, and the odd coin stays in it', () => {
  const cara = sit('Cara')
  const dan = sit('Dan', { characters: {} })
  party.addToPot(room, gm, { purse: { gp: 7 } })
  carries(ann, { gp: 10, sp: 'none' })
  const each = { pp: 0, gp: 2, ep: 0, sp: 3, cp: 3 }
  const left = { pp: 0, gp: 0, ep: 0, sp: 0, cp: 1 }
  const seatIds = [ann.id, bob.id, cara.id, dan.id, 'nobody', { toString: 1 }]
  expect(party.divide(room, seatIds)).toEqual({ ok: true, each, left })
  expect(fieldsOf(ann)).toMatchObject({ gp: 12, sp: 3, cp: 3 })
  expect(fieldsOf(cara)).toMatchObject(each)
  expect(party.view(room, false).purse).toEqual(left)
  expect(log.at(-1)).toBe('The pot was split 3 ways: 2 gp, 3 sp, 3 cp each, with 1 cp left over.')
  party.divide(room, [ann.id, bob.id])
  expect(log.at(-1)).toBe('The pot was split 2 ways: nothing each, with 1 cp left over.')
  expect(party.view(room, false).purse).toEqual(left)
})

test('coins of another game wait in the pot until that is played again', () => {
  party.partyOf(room).purse.crown = 9
  party.addToPot(room, gm, { purse: { gp: 7 } })
  party.divide(room, [ann.id])
  expect(party.partyOf(room).purse).toMatchObject({ crown: 9, gp: 0 })
})

test('a split without takers, coins or money changes nothing', () => {
  const split = (...seatIds: string[]) => party.divide(room, seatIds)
  expect(split(ann.id)).toEqual({ error: 'There is no coin in the pot.' })
  party.addToPot(room, gm, { purse: { gp: 7 } })
  expect(split('nobody')).toEqual({ error: 'Choose who gets a share.' })
  ann.characters = {}
  expect(split(ann.id)).toEqual({ error: 'Nobody there has a character yet.' })
  expect(party.view(room, false).purse.gp).toBe(7)
  room.systemId = 'plain'
  expect(split(bob.id)).toEqual({ error: 'This game system has no money.' })
})

test('a gift reaches its receiver whole or not at all', () => {
  const gift = { purse: { gp: 5 }, name: 'Crown', quantity: 2 }
  expect(party.give(room, ann, gift)).toEqual({ ok: true })
  expect(fieldsOf(ann).gp).toBe(5)
  expect(gearOf(ann)).toEqual([{ name: 'Crown', quantity: 2 }])
  expect(log).toEqual(['Ann was given 5 gp and Crown.'])
  carries(ann, {}, [{ name: 'Bell' }, { name: 'Book' }, { name: 'Rose' }])
  expect(party.give(room, ann, gift)).toEqual({ error: 'Your inventory is full.' })
  expect(party.give(room, ann, { purse: {} })).toEqual({ error: 'Nothing to give.' })
  expect(fieldsOf(ann).gp).toBe(5)
})

function openShop(...stock: unknown[]): string[] {
  party.setShop(room, { open: true, name: 'Tar & Twine', stock })
  return party.partyOf(room).shop.stock.map((line) => line.id)
}

test('a player sees nothing of a shut shop, the GM all of it', () => {
  openShop({ ref: 'rope', price: '', left: '3.9' }, { ref: ' ' }, 'rope', {
    ref: 'map',
    price: 1e12,
    list: 'arms',
  })
  const stock = [
    { ref: 'rope', list: 'gear', price: null, left: 3 },
    { ref: 'map', list: 'arms', price: 99_999_999, left: null },
  ]
  expect(party.view(room, false).shop).toMatchObject({ open: true, name: 'Tar & Twine', stock })
  sent.length = 0
  party.setShop(room, { open: 'yes' })
  expect(log).toEqual(['Tar & Twine is open for business.', 'Tar & Twine has closed.'])
  expect(sent.map(({ payload }) => payload)).toMatchObject([
    { shop: { open: false, name: 'Tar & Twine', stock } },
    { shop: { open: false, name: '', stock: [] } },
  ])
})

test('a shop’s name can be typed one key at a time', () => {
  for (const typed of ['The', 'The ', 'The T']) {
    party.setShop(room, { name: typed })
    expect(party.view(room, true).shop.name).toBe(typed)
  }
  expect(log).toEqual([])
})

test('a purchase takes the coins, gives the thing and empties the shelf', () => {
  const [rope = ''] = openShop({ ref: 'rope', left: 1 })
  carries(ann, { gp: 2 }, [{ ref: 'rope', quantity: 2 }])
  const before = characterOf(ann)
  expect(party.buy(room, ann, { id: rope })).toEqual({ ok: true, name: 'Rope', broke: 'Gold' })
  expect(fieldsOf(ann)).toMatchObject({ gp: 1, ep: 0, sp: 8, cp: 5 })
  expect(gearOf(ann)).toEqual([{ ref: 'rope', quantity: 3 }])
  expect(before.fields.gp).toBe(2)
  expect(log.at(-1)).toBe('Ann bought Rope. (a Gold piece was broken for change)')
  expect(party.buy(room, ann, { id: rope })).toEqual({ error: 'They have sold out of that.' })
  const [another = ''] = openShop({ ref: 'rope' })
  carries(ann, { gp: 2 }, [{ ref: 'rope', quantity: 0 }])
  party.buy(room, ann, { id: another })
  expect(gearOf(ann)).toEqual([{ ref: 'rope', quantity: 1 }])
  // The small coins are counted out, and the same ones come back.
  const [fair = ''] = openShop({ ref: 'rope', price: 100 })
  carries(ann, { gp: 1, sp: 5 })
  expect(party.buy(room, ann, { id: fair })).toMatchObject({ broke: null })
  expect(fieldsOf(ann)).toMatchObject({ gp: 0, sp: 5 })
  const [free = ''] = openShop({ ref: 'map', price: 0 })
  expect(party.buy(room, bob, { id: free })).toEqual({ ok: true, name: 'Old map', broke: null })
})

test('a refused purchase costs nothing', () => {
  const [rope = '', map = '', gone = '', hook = ''] = openShop(
    { ref: 'rope', left: 5 },
    { ref: 'map' },
    { ref: 'torch', price: 1 },
    { ref: 'hook', list: 'arms' },
  )
  carries(ann, { sp: 2 }, [{ ref: 'rope' }, { name: 'Bell' }, { name: 'Book' }])
  const before = characterOf(ann)
  const refusals = [
    [rope, 'Your inventory is full.'],
    [map, 'That one has no price — ask the GM what they want for it.'],
    [gone, 'That isn’t in this game’s books any more.'],
    [hook, 'You can’t afford that.'],
    ['elsewhere', 'They don’t stock that.'],
  ] as const
  for (const [id, error] of refusals) expect(party.buy(room, ann, { id })).toEqual({ error })
  party.setShop(room, { open: false })
  expect(party.buy(room, ann, { id: rope })).toEqual({ error: 'The shop is closed.' })
  expect(characterOf(ann)).toBe(before)
  expect(party.partyOf(room).shop.stock[0]?.left).toBe(5)
})

test('experience goes to those who have a character, and never below nothing', () => {
  bob.characters = {}
  carries(ann, { xp: 200 })
  const award = (each: unknown, why?: unknown) => party.awardXp(room, [ann.id, bob.id], each, why)
  expect(award(2_000_000, ' the siege ')).toEqual({
    ok: true,
    each: 1_000_000,
    to: ['Ann the Bold'],
  })
  expect(fieldsOf(ann).xp).toBe(1_000_200)
  carries(ann, { xp: 200 })
  award('-500')
  expect(fieldsOf(ann).xp).toBe(0)
  expect(log).toEqual(['+1,000,000 XP to Ann the Bold — the siege.', '-500 XP to Ann the Bold.'])
  expect(told).toEqual(['Ann', 'Ann'])
  expect(award('1,000')).toEqual({ error: 'How much?' })
  expect(party.awardXp(room, 'ann', 5, '')).toEqual({ error: 'Choose who earned it.' })
  expect(party.awardXp(room, [bob.id], 5, '')).toEqual({
    error: 'Nobody there has a character yet.',
  })
  room.systemId = 'plain'
  expect(award(5)).toEqual({ error: 'This game system doesn’t track experience.' })
})

test('a fight is worth its dead monsters', () => {
  expect(party.encounterXp(room)).toEqual({ total: 0, from: [] })
  const monster = (name: string, hp: number, xp?: number) => {
    const creature = {
      key: 'x',
      name,
      type: '',
      cr: '',
      ac: 10,
      initiative: 0,
      hp: 5,
      hpDice: '',
      speed: '',
      saves: {},
      resistances: [],
      immunities: [],
      vulnerabilities: [],
      traits: [],
      actions: [],
      source: 'bestiary' as const,
      ...(xp === undefined ? {} : { xp }),
    }
    return {
      id: name,
      kind: 'monster' as const,
      name,
      initiative: null,
      creatureKey: 'x',
      hp,
      maxHp: 5,
      creature,
    }
  }
  room.encounter = {
    round: 1,
    turn: 0,
    combatants: [
      monster('Eel', 0, 50),
      monster('Crab', 1, 50),
      monster('Gull', -3),
      { id: 'ann', kind: 'pc', name: 'Ann', initiative: 3, seatId: ann.id },
      monster('Shark', -2, 200),
    ],
  }
  expect(party.encounterXp(room)).toEqual({
    total: 250,
    from: [
      { name: 'Eel', xp: 50 },
      { name: 'Shark', xp: 200 },
    ],
  })
})
