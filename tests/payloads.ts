// A table on which everything that a table can hold is there, and for every event a payload that it takes.

import { playedRoom } from '../play/store/fixtures/played-room.ts'
import type { Room, Seat } from '../play/tables/room.ts'
import type { EventName, PayloadOf } from '../protocol/index.ts'
import { hero } from '../tools/srd/test-hero.ts'

const { character } = hero({
  class: 'wizard',
  level: 3,
  lists: {
    weapons: [{ ref: 'dagger' }],
    spells: [{ ref: 'magicMissile' }],
    gear: [{ ref: 'rope', quantity: 2 }],
  },
})

export const tokenOf = (name: 'Ann' | 'Bo' | 'Cy') => `token-of-${name}-at-the-table`

/** Ann is the GM, Cy helps her, Bo plays. */
export function playedTable(id: string): Room {
  const room = playedRoom(id)
  const seats = Array.from(room.seats.values(), (seat): [string, Seat] => {
    const token = `${seat.token}-at-the-table`
    return [token, { ...seat, token, accountId: null, characters: { 'srd-5-2': character } }]
  })
  return {
    ...room,
    systemId: 'srd-5-2',
    seats: new Map(seats),
    tokens: room.tokens.flatMap((goblin) => [
      goblin,
      { ...goblin, id: 't2', label: 'Bo', seatId: 'id-Bo', x: 0.25, y: 0.02 },
    ]),
    muted: new Map(),
    password: null,
    party: {
      purse: { gp: 30 },
      loot: [{ id: 'i1', ref: 'rope', name: 'Rope', quantity: 1, note: '' }],
      shop: {
        open: true,
        name: 'Stall',
        stock: [{ id: 'k1', ref: 'rope', list: 'gear', price: 0, left: 2 }],
      },
    },
  }
}

/** What a page sends of a character; one of everything it may hold. */
const sheet = {
  ...character,
  fields: { level: 3, class: 'wizard' },
  attributes: { int: 16 },
  skills: { arcana: { proficient: true, rank: 0 } },
  resources: { hp: { value: 9 } },
  lists: { gear: [{ ref: 'rope', quantity: 2 }] },
}

const attack = { target: { kind: 'list', list: 'weapons', row: 0, roll: 'attack' } } as const

export const PAYLOADS: { [E in EventName]: PayloadOf<E> } = {
  'games:list': {},
  'games:rules': { from: 0 },
  join: {
    name: 'Di',
    roomId: 'table-1',
    color: '#4f8fe0',
    token: 'token-of-Di-at-the-table',
    password: '',
    systemId: 'srd-5-2',
    gameName: 'Another game',
    listed: true,
    maxPlayers: 6,
    shareContent: false,
  },
  leave: undefined,
  'seat:color': { color: '#4f8fe0' },
  'room:heard': {},
  'room:update': {
    systemId: 'kessary',
    password: 'open',
    name: 'The Cellar',
    maxPlayers: 6,
    shareContent: false,
    shared: [],
    listed: true,
  },

  'map:token:add': {
    label: 'Wolf',
    seatId: 'id-Cy',
    x: 0.2,
    y: 0.3,
    size: 1,
    hp: 4,
    maxHp: 4,
    elevation: 5,
  },
  'map:token:move': { id: 't2', x: 0.3, y: 0.3 },
  'map:token:remove': { id: 't1' },
  'map:clear': {},
  'map:wall:move': { id: 'w1', end: 1, x: 0.4, y: 0.4, dx: 0.1, dy: 0.1 },
  'map:token:size': { id: 't2', size: 2 },
  'gm:labels:set': { key: 'hp', name: 'Blood' },
  'map:scene:add': { label: 'Roof' },
  'map:scene:show': { id: 'attic' },
  'map:scene:rename': { id: 'attic', label: 'Loft' },
  'map:scene:remove': { id: 'attic' },
  'map:scene:edit': { id: 'attic' },
  'map:token:send': { tokenId: 't1', stairId: 's1' },
  'map:token:elevation': { id: 't1', feet: 10 },
  'map:stair:add': { x: 0.5, y: 0.5, toSceneId: 'attic', label: 'Ladder', direction: 'up' },
  'map:stair:remove': { id: 's1' },
  'map:stair:use': { id: 's1' },
  'map:wall:add': { x1: 0, y1: 0.5, x2: 1, y2: 0.5, door: true, locked: true, pickDC: 12 },
  'map:wall:remove': { id: 'w1' },
  'map:door:set': { id: 'w1', open: true },
  'map:door:lock': { id: 'w1', locked: true, pickDC: 10 },
  'map:door:pick': { id: 'w1', roll: '1d20+2' },
  'map:grid:set': { squares: 30, feet: 10, show: true, rows: 20 },
  'map:light:set': { on: true, lights: [{ x: 0.5, y: 0.5, radius: 0.2 }] },
  'map:fog:set': { on: true },

  'gm:kick': { seatId: 'id-Bo' },
  'gm:moderate': { action: 'mute', seatId: 'id-Bo', token: 'rude', minutes: 5, reason: 'Rest' },
  report: { seatId: 'id-Ann', reason: 'Rude', detail: 'Shouts' },
  'gm:cogm': { seatId: 'id-Cy', on: false },
  'gm:table:delete': { confirm: 'The Keep' },
  'gm:moderation:list': {},
  'gm:seat:give': { seatId: 'id-Di', to: 'id-Bo' },

  'character:save': { character: sheet, fresh: false },
  'character:levelUp': { method: 'average', choices: {} },
  'character:spendHitDie': {},
  'gm:character:spendHitDie': { seatId: 'id-Bo' },
  'gm:rest': { kind: 'short', seatIds: ['id-Bo'] },
  'gm:rest:end': {},
  'character:finishRest': {},
  'character:cast': { list: 'spells', row: 0, level: 1, pact: false },
  'character:roll': {
    ...attack,
    mode: null,
    secret: false,
    riders: ['sneakAttack'],
    targetId: 'm1',
  },
  'builder:roll': {},

  'gm:bestiary': { query: 'wolf' },
  'gm:encounter:add': { key: 'wolf', count: 2, rollHp: true },
  'gm:encounter:addParty': {},
  'gm:encounter:remove': { id: 'm1' },
  'gm:encounter:clear': {},
  'gm:encounter:hp': { id: 'm1', hp: 2 },
  'gm:encounter:initiative': {},
  'gm:encounter:next': {},
  'gm:music:play': { mood: 'tavern', loop: true, volume: 0.5 },
  'gm:music:stop': {},
  'gm:music:volume': { volume: 0.4 },
  'gm:music:remove': { file: 'track-1a-ff.ogg' },
  'encounter:endTurn': {},
  'encounter:effect:add': { targetId: 'm1', kind: 'condition', ref: 'blinded', rounds: 2 },

  'party:add': { purse: { gp: 1 }, ref: 'rope', quantity: 2, note: 'Wet' },
  'party:take': { id: 'i1', list: 'gear' },
  'party:drop': { id: 'i1' },
  'party:divide': { seatIds: ['id-Bo', 'id-Cy'] },
  'party:give': { seatId: 'id-Bo', purse: { gp: 1 }, name: 'Map', quantity: 1, note: 'Torn' },
  'shop:set': {
    open: true,
    name: 'Forge',
    stock: [{ ref: 'rope', list: 'gear', price: 5, left: 1 }],
  },
  'shop:buy': { id: 'k1' },
  'xp:award': { seatIds: ['id-Bo'], each: 50, why: 'The gate' },
  'xp:encounter': {},

  'encounter:reaction': { note: 'Parry' },
  'encounter:reaction:clear': { combatantId: 'p1' },
  'encounter:effect:self': { kind: 'effect', name: 'Brave', note: 'Song', rounds: 3 },
  'encounter:effect:remove': { targetId: 'm1', effectId: 'e1' },
  'gm:monster:roll': { combatantId: 'm1', action: 0, part: 'attack', targetId: 'p1', mode: null },
  'gm:monster:custom': {
    creatures: [
      {
        name: 'Ogre',
        type: 'Giant',
        cr: '2',
        ac: 11,
        hp: 59,
        hpDice: '7d10+21',
        saves: { Strength: 4 },
        resistances: ['Cold'],
        traits: [{ name: 'Big', text: 'Very.' }],
        actions: [
          { name: 'Club', text: 'Hits.', damage: [{ dice: '2d8+4', type: 'Bludgeoning' }] },
        ],
      },
    ],
  },

  'gm:party': {},
  'gm:character:save': { seatId: 'id-Bo', character: sheet },
  'gm:character:levelUp': { seatId: 'id-Bo', method: 'roll', choices: {} },
  'gm:character:cast': { seatId: 'id-Bo', list: 'spells', row: 0, level: 1 },
  'gm:character:roll': { seatId: 'id-Bo', ...attack, targetId: 'm1' },

  chat: { text: 'Good evening.' },
  'chat:share': { ref: { kind: 'row', list: 'gear', index: 0 } },
  roll: { formula: '1d20', label: 'Luck', secret: false },
}
