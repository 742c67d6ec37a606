import { expect, test } from 'vitest'
import { type GateFields, newTableId, whatToJoin } from './sit-down.ts'

const game = { id: 'salt-1a2b', name: 'Salt', locked: false }
const fields: GateFields = {
  name: ' Corin ',
  color: '#d4a932',
  seatCode: '',
  systemId: 'kessary',
  hosting: null,
  picked: game,
  password: 'brine',
  rememberPassword: false,
}
const newGame = {
  name: ' ',
  password: 'brine',
  systemId: 'kessary',
  maxPlayers: 5,
  listed: false,
  shareContent: true,
}

test.each<[string, Partial<GateFields>, string]>([
  ['a name', { name: ' ', seatCode: 'short', picked: null }, 'Pick a name first'],
  ['a whole seat code', { seatCode: 'a-code-with-15c', picked: null }, 'That seat code doesn’t'],
  ['a seat code without blanks in it', { seatCode: 'sixteen signs ok' }, 'That seat code doesn’t'],
  ['a game', { picked: null }, 'Pick a game to join'],
])('nobody sits down without %s', (_what, missing, sentence) => {
  expect(whatToJoin({ ...fields, ...missing })).toEqual({
    error: expect.stringContaining(sentence),
  })
})

test('a seat code may be pasted with blanks around it', () => {
  expect(whatToJoin({ ...fields, seatCode: ' sixteen-signs-ok\n' })).toMatchObject({
    room: game.id,
  })
})

test('a picked game is joined with its password and the choice to keep it', () => {
  expect(whatToJoin(fields)).toEqual({
    name: 'Corin',
    room: 'salt-1a2b',
    gameName: 'Salt',
    color: '#d4a932',
    password: 'brine',
    systemId: 'kessary',
    rememberPassword: false,
  })
})

test('a game hosted without a name is called after the account, else after the player', () => {
  const hosting = { ...fields, hosting: newGame }
  expect(whatToJoin(hosting)).toMatchObject({
    gameName: 'Corin’s Game',
    room: expect.stringMatching(/^corin-s-game-[a-z0-9]{1,4}$/),
    listed: false,
    maxPlayers: 5,
    shareContent: true,
  })
  expect(whatToJoin({ ...hosting, username: 'ada' })).toMatchObject({ gameName: 'ada’s Game' })
})

test.each([
  ['Tuesday Night!', /^tuesday-night-[a-z0-9]{1,4}$/],
  ['Ночь', /^game-[a-z0-9]{1,4}$/],
  ['x'.repeat(60), /^x{30}-[a-z0-9]{1,4}$/],
])('the address of the game "%s" is short and can be read', (name, id) => {
  expect(newTableId(name)).toMatch(id)
})
