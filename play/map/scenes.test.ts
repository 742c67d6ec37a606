import { beforeEach, expect, test } from 'vitest'
import type { ImageRecord } from '../../protocol/index.ts'
import { deserialise } from '../store/deserialise.ts'
import { emptyRoom, type Room, type Scene } from '../tables/room.ts'
import { place, sit } from './fixtures/table.ts'
import {
  addPicture,
  addScene,
  editScene,
  ensure,
  list,
  MAX_SCENES,
  removeScene,
  showScene,
  surfaceFor,
} from './scenes.ts'
import { addStair, sendToken, useStair } from './stairs.ts'
import { addWall } from './walls.ts'

let room: Room
beforeEach(() => {
  room = emptyRoom('table')
})

const picture = (label: string): ImageRecord => ({
  file: `map-${label}.png`,
  type: 'image/png',
  bytes: 1,
  label,
  uploadedAt: 0,
})

function add(label: string): Scene {
  const added = addScene(room, { label, map: picture(label) })
  if (!added.ok) throw new Error(added.error)
  return added.scene
}

function join(from: Scene, to: Scene, place: { x: number; y: number }): string {
  showScene(room, from.id)
  const added = addStair(room, { ...place, toSceneId: to.id })
  if (!added.ok) throw new Error(added.error)
  return added.stair.id
}

const labels = (surface: Pick<Room, 'tokens'>) => surface.tokens.map(({ label }) => label)

test('what lay on a map lies there again when it is put back, also after a restart', () => {
  room.map = picture('Crypt')
  place(room, 'Lich', {})
  const attic = add('Attic')
  expect(ensure(room)[0]).toMatchObject({ label: 'Crypt', tokens: [{ label: 'Lich' }] })
  expect(room).toMatchObject({ map: { label: 'Attic' }, tokens: [], sceneId: attic.id })
  place(room, 'Bat', {})
  room.lighting = true

  // Read from a file, the table and its entry in the library are two records.
  const saved: Pick<Room, 'tokens' | 'scenes'> = JSON.parse(
    JSON.stringify({ tokens: room.tokens, scenes: room.scenes }),
  )
  Object.assign(room, saved)
  place(room, 'Owl', {})
  room.map = null
  const [crypt] = ensure(room)
  showScene(room, crypt?.id ?? '')
  expect([labels(room), room.lighting]).toEqual([['Lich'], false])
  showScene(room, attic.id)
  expect([labels(room), room.lighting, room.map]).toEqual([['Bat', 'Owl'], true, null])
})

test('a library of an older save gets what it lacks', () => {
  const older = deserialise({ id: 'table', scenes: [{ id: 'a', label: 'Old' }] })
  const gm = sit(older, 'Gia', { isGM: true })
  expect(list(older, gm)).toEqual([
    { id: 'a', label: 'Old', showing: true, editing: true, hasImage: false, tokens: 0, stairs: 0 },
  ])
  addScene(older, { label: 'New' })
  showScene(older, 'a')
  expect(older).toMatchObject({ map: null, walls: [], lights: [], tokens: [], lighting: false })
})

test('a removed map takes its stairs with it, and the one after it is shown', () => {
  const [first, second, third] = [add('First'), add('Second'), add('Third')]
  join(first, second, { x: 0, y: 0 })
  join(first, third, { x: 0, y: 0 })
  showScene(room, second.id)
  expect(removeScene(room, second.id)).toMatchObject({ ok: true, file: 'map-Second.png' })
  expect(room.map?.label).toBe('Third')
  expect(first.stairs.map(({ toSceneId }) => toSceneId)).toEqual([third.id])
  removeScene(room, third.id)
  expect(room.map?.label).toBe('First')
  removeScene(room, ensure(room)[0]?.id ?? '')
  expect(removeScene(room, first.id)).toEqual({
    error: 'That is the only map. Clear it instead of removing it.',
  })
})

test('a full library takes no more', () => {
  while (ensure(room).length < MAX_SCENES) add('Room')
  expect(addScene(room, {})).toEqual({
    error: 'That is 40 maps already. Remove one you have finished with.',
  })
})

test('only a GM works on a stored map, until it is shown or gone', () => {
  const gm = sit(room, 'Gia', { isGM: true })
  const ann = sit(room, 'Ann', { editingSceneId: 'anything' })
  const [attic, cellar, hall] = [add('Attic'), add('Cellar'), add('Hall')]
  expect(editScene(room, gm, attic.id)).toEqual({ ok: true, editing: attic.id })
  expect([surfaceFor(room, gm), surfaceFor(room, ann)]).toEqual([attic, room])
  showScene(room, cellar.id, gm)
  expect(surfaceFor(room, gm)).toBe(attic)
  showScene(room, attic.id, gm)
  showScene(room, cellar.id, gm)
  expect(surfaceFor(room, gm)).toBe(room)
  editScene(room, gm, hall.id)
  removeScene(room, hall.id)
  expect(surfaceFor(room, gm)).toBe(room)
  editScene(room, gm, attic.id)
  expect(editScene(room, gm, '')).toEqual({ ok: true, editing: cellar.id })
})

test('stairs take the party to their other end, around it, and leave the monsters', () => {
  const [up, down] = [add('Up'), add('Down')]
  join(down, up, { x: 0.2, y: 0.8 })
  const stairs = join(up, down, { x: 0.6, y: 0.6 })
  for (const name of ['Ann', 'Bob', 'Cy']) place(room, name, { seatId: name, elevation: 10 })
  place(room, 'Goblin', {})
  expect(useStair(room, stairs)).toMatchObject({ ok: true, scene: { label: 'Down' }, brought: 3 })
  expect(room.tokens.map(({ x, y }) => [x.toFixed(4), y.toFixed(4)])).toEqual([
    ['0.2350', '0.8000'],
    ['0.1825', '0.8303'],
    ['0.1825', '0.7697'],
  ])
  expect(room.tokens[0]).toMatchObject({ id: 'token-Ann', elevation: 10 })
  expect(labels(up)).toEqual(['Goblin'])
  showScene(room, up.id)
  expect(labels(down)).toEqual(['Ann', 'Bob', 'Cy'])
})

test('of two staircases between the same floors each comes out at its own other end', () => {
  const [up, down] = [add('Up'), add('Down')]
  for (const x of [0.1, 0.9]) join(down, up, { x, y: 0.2 })
  const send = (name: string, stair: string) => {
    place(room, name, { seatId: name })
    sendToken(room, `token-${name}`, stair)
  }
  const east = join(up, down, { x: 0.8, y: 0.3 })
  // The only way there leads to the first of two ways back: a dungeon’s back door is not its entrance.
  send('Cy', east)
  send('Ann', join(up, down, { x: 0.15, y: 0.3 }))
  send('Bob', east)
  expect(down.tokens.map(({ x }) => x)).toEqual([0.1, 0.1, 0.9])
})

test('in a narrow stairwell nobody lands behind its walls', () => {
  const [up, down] = [add('Up'), add('Down')]
  join(down, up, { x: 0.2, y: 0.8 })
  for (const x of [0.18, 0.22]) addWall(room, { x1: x, y1: 0, x2: x, y2: 1 })
  const stairs = join(up, down, { x: 0.6, y: 0.6 })
  for (const name of ['Ann', 'Bob', 'Cy']) place(room, name, { seatId: name })
  useStair(room, stairs)
  expect(room.tokens.filter(({ x }) => x > 0.18 && x < 0.22)).toHaveLength(3)
})

test('one token goes through alone, to the same place where no stairs lead back', () => {
  const [up, down] = [add('Up'), add('Down')]
  const stairs = join(up, down, { x: 0.6, y: 0.7 })
  place(room, 'Ann', { seatId: 'ann' })
  place(room, 'Bob', { seatId: 'bob' })
  expect(sendToken(room, 'token-Ann', stairs)).toMatchObject({ ok: true, to: 'Down' })
  expect([labels(room), labels(down)]).toEqual([['Bob'], ['Ann']])
  expect(down.tokens[0]).toMatchObject({ x: 0.6, y: 0.7, seatId: 'ann' })
})

test('whoever takes the stairs stands once on the other map, also where a token of theirs was waiting, beside their owl', () => {
  const [up, down] = [add('Up'), add('Down')]
  for (const name of ['Ann', 'Bob', 'Cy']) {
    place(down, name, { id: `${name} before`, seatId: name })
  }
  place(down, 'Owl', { seatId: 'Ann' })
  place(down, 'Rat', {})
  const stairs = join(up, down, { x: 0.6, y: 0.7 })
  for (const name of ['Ann', 'Bob']) place(room, name, { seatId: name })
  place(room, 'Wolf', {})
  sendToken(room, 'token-Ann', stairs)
  expect(labels(down)).toEqual(['Bob', 'Cy', 'Owl', 'Rat', 'Ann'])
  sendToken(room, 'token-Wolf', stairs)
  useStair(room, stairs)
  expect(labels(room)).toEqual(['Cy', 'Owl', 'Rat', 'Ann', 'Wolf', 'Bob'])
})

test('a new picture takes the place of one whose file is gone, and all that was drawn stays', () => {
  const gm = sit(room, 'Gia', { isGM: true })
  const crypt = add('Crypt')
  add('Attic')
  place(crypt, 'Lich', {})
  place(room, 'Bat', {})
  const bring = (label: string, preparing: string | null) =>
    addPicture(room, gm, picture(label), preparing, (file) => !file.includes('New'))
  bring('New attic', null)
  bring('New crypt', crypt.id)
  expect(room).toMatchObject({ map: { label: 'New attic' }, tokens: [{ label: 'Bat' }] })
  expect(crypt).toMatchObject({ map: { label: 'New crypt' }, tokens: [{ label: 'Lich' }] })
  expect(room.scenes?.map(({ map }) => map?.file)).not.toContain('map-Attic.png')
  // That one is there, so the next is a map of its own.
  bring('New cellar', null)
  expect(list(room, gm).map(({ label }) => label)).toEqual([
    'The table',
    'Crypt',
    'Attic',
    'New cellar',
  ])
})
