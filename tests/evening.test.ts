// One evening at a table. Its tests are its scenes: each goes on where the one before it ended. All that the server
// sends the players in its course is kept, and searched at the end for what only the GM may know.
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Character } from '../engine/types.ts'
import {
  type AnswerOf,
  type PayloadOf,
  type Refusal,
  type RequestName,
  refused,
} from '../protocol/index.ts'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { type Player, sitDown } from './player.ts'

/**
 * Makes a test for a text that contains at least one of the words, in just this spelling. Values
 * that aren't texts don't match.
 */
const says =
  (...words: string[]) =>
  (value: unknown) =>
    typeof value === 'string' && words.some((word) => value.includes(word))
/**
 * Both ends belong to the range, so `between(39, 39)` finds exactly 39. It looks at numbers alone:
 * a 39 within a text is not found. The narrow ranges for places, such as 0.6137 to 0.6138, leave
 * room for a position that was rounded on its way.
 */
const between = (low: number, high: number) => (value: unknown) =>
  typeof value === 'number' && value >= low && value <= high

/** What the GM of this evening keeps to herself. Nothing else of the evening looks like any of it. */
const SECRETS: Record<string, (value: unknown) => boolean> = {
  'a token out of sight': says('Zhurong'),
  'where it stands': between(0.6137, 0.6138),
  'where an invisible creature went': between(0.0613, 0.0614),
  'a monster’s armor class': between(39, 39),
  'a monster’s hit points': between(1700, 1873),
  'a monster’s stat block': says('Quietus', 'Lurks under mills'),
  'a condition that only the GM knows of': says('Doomed'),
  'the dice of a secret roll': between(7919, 7937),
  'what a secret roll is for': says('It will not hold'),
  'a lock’s difficulty': between(38, 38),
  'a map that the GM prepares': says('Drowned Vault', 'Morwenna'),
  'a closed shop’s name': says('Unlit Lantern'),
  'a closed shop’s stock': between(76543, 76543),
}

/**
 * The last test sends these in a player's name and expects a refusal each time. A request that
 * isn't listed isn't tried.
 */
const GM_ONLY: RequestName[] = [
  'gm:party',
  'gm:bestiary',
  'gm:encounter:hp',
  'gm:monster:roll',
  'gm:character:save',
  'gm:moderation:list',
  'map:scene:edit',
  'map:door:lock',
  'shop:set',
  'xp:encounter',
]

/** A frame’s payload and everything in it, however deep. */
function* contentsOf(frame: string): Generator<unknown> {
  // Socket.IO puts digits before the JSON, as in `42["chat",{}]`, so reading starts at the first
  // bracket. A frame without one, such as a ping, has nothing to look through.
  const start = frame.search(/[[{]/)
  const waiting: unknown[] = start < 0 ? [] : [JSON.parse(frame.slice(start))]
  while (waiting.length > 0) {
    // Works through a stack, with no recursion, and yields the containers as well as what is in
    // them. The keys of objects are not yielded, so a secret has to be recognised by a value.
    const value = waiting.pop()
    yield value
    if (typeof value === 'object' && value !== null) waiting.push(...Object.values(value))
  }
}

/** Which of the secrets somebody who reads these frames has learned. */
function learned(frames: string[]): string[] {
  const found = new Set<string>()
  for (const frame of frames) {
    for (const value of contentsOf(frame)) {
      for (const [secret, isIt] of Object.entries(SECRETS)) if (isIt(value)) found.add(secret)
    }
  }
  // Follows the order of SECRETS and names each secret once, however often it was sent. The
  // comparison at the end relies on that order.
  return Object.keys(SECRETS).filter((secret) => found.has(secret))
}

/** Asks, and ends the evening when it is refused. */
async function get<E extends RequestName>(
  player: Player,
  event: E,
  payload: PayloadOf<E>,
): Promise<Exclude<AnswerOf<E>, Refusal>> {
  // With no answer in 15 seconds the promise is rejected, so a silent server ends the test too.
  const answer = await player.socket.timeout(15_000).emitWithAck(event, payload)
  if (refused(answer)) throw new Error(`${event} was refused: ${answer.error}`)
  return answer
}

/** Somebody in the fight, as a player’s page shows them. */
function inFight(player: Player, name: string) {
  // The latest fight that was sent, or the one from the answer to sitting down when none has come
  // since. The second matters for the GM, who sits down anew before each scene.
  const fight = player.last('encounter') ?? player.reply.encounter
  const found = fight?.combatants.find((each) => each.name === name)
  if (!found) throw new Error(`${name} is not in the fight`)
  return found
}

/** Whose tokens a player’s page shows. An answer comes after all that was sent before it. */
async function labelsSeenBy(player: Player): Promise<string[]> {
  // A player is refused this, and that is fine here, as only the moment of the answer counts. For
  // the same reason it is `ask`, since `get` would throw.
  await player.ask('gm:party')
  const { tokens } = player.last('room') ?? player.reply.room
  return tokens.map(({ label }) => label)
}

/** Builds a character as the page does: on the blank one that the server hands out. */
async function build(
  player: Player,
  name: string,
  fields: Character['fields'],
  lists: Character['lists'],
): Promise<void> {
  const { character } = await get(player, 'character:save', { character: null })
  // The given fields are laid over the blank ones, so the others keep their defaults. A list that
  // is given replaces the blank one of that name.
  const built = {
    ...character,
    name,
    fields: { ...character.fields, ...fields },
    lists: { ...character.lists, ...lists },
  }
  await get(player, 'character:save', { character: built, fresh: true })
}

/** Waits for a line of the log that only this roll can have written. */
async function rolled(player: Player, label: string, press: () => void) {
  const of = () => player.lines().filter((line) => line.type === 'roll' && line.label === label)
  // Counted before the press, because a line with the same label may be there already: the
  // missiles fly twice this evening. The wait is for one more than that, and the newest line is
  // returned.
  const before = of().length
  press()
  await player.until(() => of().length > before, `the roll “${label}”`)
  return of().at(-1)
}

let server: GameServer
let gm: Player
let ann: Player
let bob: Player
/**
 * Holds the frames of each connection apart. The GM gets one entry for every time she sits down,
 * which is why hers are joined before the search.
 */
const readByGM: string[][] = []
const readByPlayers: string[][] = []

async function sit(name: string, wanted = {}): Promise<Player> {
  const player = await sitDown(server.url, name, { systemId: 'srd-5-2', ...wanted })
  // Sorted by what the server says about the seat, not by the name.
  const read = player.reply.you.isGM ? readByGM : readByPlayers
  // The frames are searched long after this, so `player.frames` has to be the very array that goes
  // on filling.
  read.push(player.frames)
  return player
}

beforeAll(async () => {
  server = await startServer()
  gm = await sit('Gia')
  ann = await sit('Ann')
  bob = await sit('Bob')
  // The longsword and the magic missile are the first rows of their lists. The rolls further down
  // ask for them as `row: 0`.
  await build(ann, 'Astrid', { class: 'fighter', gp: 20 }, { weapons: [{ ref: 'longsword' }] })
  await build(bob, 'Balthazar', { class: 'wizard' }, { spells: [{ ref: 'magicMissile' }] })
})
// Runs before the first scene too. The token gives Gia her old seat back; `gm` is a new connection
// from then on, so helpers must read the variable at the time of the call.
beforeEach(async () => {
  // The GM reloads her page between the scenes: a new connection may send as much as the first.
  gm = await sit('Gia', { token: gm.token })
})
afterAll(async () => {
  await server.stop()
  removeData(server)
})

/**
 * The token lands on the map that the GM is working on, which needn't be the one the table sees.
 */
async function place(label: string, x: number, y: number, more = {}): Promise<string> {
  const { token } = await get(gm, 'map:token:add', { label, x, y, ...more })
  return token.id
}

test('a secret roll reaches the players as a roll without dice', async () => {
  ann.say('chat', { text: 'Does the floor look safe?' })
  // Three dice give 3 to 18, so the total lies between 7922 and 7937, inside the range in SECRETS
  // that begins at the bare 7919.
  const roll = { formula: '3d6+7919', label: 'It will not hold', secret: true }
  const seen = await rolled(gm, roll.label, () => gm.say('roll', roll))
  const entry = () => bob.lines().find(({ id }) => id === seen?.id)
  await bob.until(() => entry() !== undefined, 'of the secret roll')
  const { color } = gm.reply.you
  // Compared as a whole: a total, a formula or a label in Bob's line would fail it.
  expect(entry()).toEqual({ id: seen?.id, at: seen?.at, type: 'secret-roll', from: 'Gia', color })
})

let doorId: string

test('a locked door holds, and hides who stands behind it', async () => {
  // Two walls and the door between them make one line at x = 0.5 from top to bottom: 0 to 0.45,
  // the door to 0.55, and on to 1. Whoever has a smaller x is on the players' side.
  const wall = { x1: 0.5, x2: 0.5 }
  await get(gm, 'map:wall:add', { ...wall, y1: 0, y2: 0.45 })
  await get(gm, 'map:wall:add', { ...wall, y1: 0.55, y2: 1 })
  const door = { ...wall, y1: 0.45, y2: 0.55, door: true, locked: true, pickDC: 38 }
  doorId = (await get(gm, 'map:wall:add', door)).wall.id
  await place('Astrid', 0.46, 0.5, { seatId: ann.reply.you.id })
  await place('Balthazar', 0.44, 0.52, { seatId: bob.reply.you.id })
  await place('Ilmarinen', 0.7, 0.5)
  const id = await place('Zhurong', 0.6, 0.1)
  // Moved to a place with digits that nothing else has, so that the search can tell it from other
  // numbers.
  await get(gm, 'map:token:move', { id, x: 0.61371828, y: 0.1 })
  // 1d20+5 comes to 25 at most, against a difficulty of 38, so the lock holds whatever the die
  // shows.
  expect(await get(bob, 'map:door:pick', { id: doorId, roll: '1d20+5' })).toMatchObject({
    picked: false,
  })
  expect(await labelsSeenBy(bob)).toEqual(['Astrid', 'Balthazar'])
})

test('the table looks at its map while the GM works on the next', async () => {
  // The GM's view goes to the new map, so Morwenna is placed there, while the players keep the map
  // they had.
  await get(gm, 'map:scene:add', { label: 'The Drowned Vault' })
  await place('Morwenna', 0.3, 0.3)
  expect(await labelsSeenBy(gm)).toEqual(['Morwenna'])
  expect(await labelsSeenBy(ann)).toEqual(['Astrid', 'Balthazar'])
  // Takes the GM back to the table's map, for the tokens that she places in the scenes to come.
  await get(gm, 'map:scene:edit', { id: null })
})

/**
 * The armor class, the hit points, the type and "Quietus" are what SECRETS looks for. Splash is
 * not among them, as it is used on Astrid in the open.
 */
const BEAST = {
  name: 'Mill Beast',
  type: 'Lurks under mills',
  ac: 39,
  hp: 1873,
  actions: [
    {
      name: 'Splash',
      save: { ability: 'Dexterity', dc: 30 },
      damage: [{ dice: '1d4', type: 'Cold' }],
    },
    { name: 'Quietus', attack: { bonus: 11 }, damage: [{ dice: '9d12', type: 'Necrotic' }] },
  ],
}
let beastToken: string

test('players fight a monster by how it looks', async () => {
  await get(gm, 'gm:monster:custom', { creature: BEAST })
  await get(gm, 'gm:encounter:add', { key: 'customMillBeast' })
  await get(gm, 'gm:encounter:addParty', {})
  // The range for the hit points goes from 1873 down to 1700, so a value that has dropped after
  // the hits of this evening is still recognised.
  beastToken = await place('Mill Beast', 0.3, 0.5, { hp: 1873, maxHp: 1873 })
  await get(gm, 'gm:encounter:initiative', {})
  const { id: targetId } = inFight(gm, 'Mill Beast')
  await get(gm, 'encounter:effect:add', { targetId, kind: 'effect', name: 'Doomed', rounds: 1 })
  await get(ann, 'encounter:effect:add', { targetId, kind: 'condition', ref: 'prone' })
  const attack = { kind: 'list', list: 'weapons', row: 0, roll: 'attack' }
  const swing = () => ann.say('character:roll', { target: attack, targetId })
  // Ann may learn that the target is prone and how her swing came out, but the armor class of 39
  // must not come along.
  expect(await rolled(ann, 'Longsword · Attack', swing)).toMatchObject({
    why: 'Advantage — the target is Prone',
    outcome: expect.any(String),
  })
  // The players read a word for the beast's state in place of its hit points.
  expect(await shoot()).toMatchObject({ applied: { status: 'Hurt' } })

  const splash = { combatantId: targetId, action: 0, part: 'damage' } as const
  await get(gm, 'gm:monster:roll', { ...splash, targetId: inFight(gm, 'Astrid').id })
  // The beast, Astrid and Balthazar have a turn each, so three steps make the one round that
  // Doomed lasts. Bob must be left with Prone, the condition he may know of.
  for (let turn = 0; turn < 3; turn++) await get(gm, 'gm:encounter:next', {})
  expect(inFight(bob, 'Mill Beast').effects.map(({ name }) => name)).toEqual(['Prone'])
})

/** Bob’s missiles always hit. */
function shoot() {
  // Looks the beast up in what Bob was sent, so it also needs the beast to stay in his list of the
  // fight after it has turned invisible.
  const target = { kind: 'list', list: 'spells', row: 0, roll: 'damage' }
  const { id: targetId } = inFight(bob, 'Mill Beast')
  return rolled(bob, 'Magic Missile · Damage', () => {
    bob.say('character:roll', { target, targetId })
  })
}

test('missiles that fly at an invisible creature don’t show where it is', async () => {
  const { id: targetId } = inFight(gm, 'Mill Beast')
  await get(gm, 'encounter:effect:add', { targetId, kind: 'condition', ref: 'invisible' })
  await get(gm, 'map:token:move', { id: beastToken, x: 0.06131415, y: 0.5 })
  await shoot()
  // The flight starts at Balthazar's own token, at 0.44 and 0.52. Its end is null, since the
  // creature's place would give it away.
  expect(bob.last('fx')).toMatchObject({ from: { x: 0.44, y: 0.52 }, to: null })
})

test('a shop sells while it is open, and shows its shelves no longer', async () => {
  await get(ann, 'party:add', { purse: { gp: 7 }, name: 'Wet ledger' })
  await get(gm, 'party:divide', { seatIds: [ann.reply.you.id, bob.reply.you.id] })
  const shut = { name: 'The Unlit Lantern', stock: [{ id: 'x', ref: 'rope', price: 76543 }] }
  await get(gm, 'shop:set', shut)
  // `ask` hands the refusal back to be compared, where `get` would throw.
  expect(await ann.ask('shop:buy', { id: 'x' })).toEqual({ error: 'The shop is closed.' })
  const stock = [{ id: 'a', ref: 'potionOfHealing', price: 500 }]
  await get(gm, 'shop:set', { name: 'The Lantern', open: true, stock })
  expect(await get(ann, 'shop:buy', { id: 'a' })).toMatchObject({ name: 'Potion of Healing' })
  // Closed first, and only then filled with the secret stock, so the price of 76543 isn't set
  // while the players can look at the shelves.
  await get(gm, 'shop:set', { open: false })
  await get(gm, 'shop:set', shut)
})

test('who stood behind the door is seen once it opens', async () => {
  // Searches the raw text of all that Ann was sent since she sat down, so the name may not have
  // slipped through in any earlier scene.
  const met = () => ann.frames.some((frame) => frame.includes('Ilmarinen'))
  expect(met()).toBe(false)
  await get(gm, 'map:door:lock', { id: doorId, locked: false })
  await get(ann, 'map:door:set', { id: doorId, open: true })
  // Ilmarinen stands level with Astrid at y = 0.5, straight through the doorway. Zhurong stays
  // hidden: the line from Astrid at (0.46, 0.5) to (0.6137, 0.1) crosses x = 0.5 at about y =
  // 0.40, where there is wall. The beast is missing because it is still invisible.
  expect(await labelsSeenBy(ann)).toEqual(['Astrid', 'Balthazar', 'Ilmarinen'])
  expect(met()).toBe(true)
})

test('in the whole evening no player was sent what only the GM may know', async () => {
  // Cay comes when all has happened, so her frames show what a newcomer is given at the door.
  const cay = await sit('Cay')
  for (const player of [ann, bob, cay]) {
    for (const event of GM_ONLY) expect(await player.ask(event)).toHaveProperty('error')
  }
  // Searched after the refusals above, so that their answers are covered as well.
  for (const frames of readByPlayers) expect(learned(frames)).toEqual([])
  // The same search finds every one of them in what the GM was sent.
  expect(learned(readByGM.flat())).toEqual(Object.keys(SECRETS))
})
