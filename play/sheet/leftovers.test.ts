import { expect, test } from 'vitest'
import { emberCoast, rawBlock, rawCatalogs } from '../../engine/fixtures/ember-coast.ts'
import { sanitizeCharacter } from '../../engine/index.ts'
import { isRecord } from '../../engine/records.ts'
import type { Character, Pack } from '../../engine/types.ts'
import { emptySeat, type Seat } from '../tables/room.ts'
import { fitted } from './leftovers.ts'

const story = { key: 'story', name: 'Story' }
const boats = {
  key: 'boats',
  name: 'Boats',
  columns: [{ key: 'name', name: 'Name', type: 'text' }],
}
const heart = { key: 'heart', name: 'Heart', min: 1, max: 20, default: 10 }
const usual = emberCoast({
  attributes: [...rawBlock('attributes'), heart],
  fields: [...rawBlock('fields'), { ...story, type: 'text' }],
  lists: [...rawBlock('lists'), boats],
})

/** After an evening's work on it: two things have other keys, a text is a number, an ability and a list are gone. */
const reworked = emberCoast({
  fields: [...rawBlock('fields'), { ...story, type: 'number' }],
  catalogs: {
    ...rawCatalogs(),
    callings: renamed('callings', 'sage'),
    arms: renamed('arms', 'knife'),
  },
})

function renamed(catalog: string, old: string): unknown[] {
  const entries = rawCatalogs()[catalog]
  return (Array.isArray(entries) ? entries : [])
    .filter(isRecord)
    .map((entry) => (entry.key === old ? { ...entry, key: `${old}2` } : entry))
}

const isa = sanitizeCharacter(usual, {
  name: 'Isa',
  fields: { calling: 'sage', story: 'Born at sea.' },
  attributes: { heart: 18 },
  lists: {
    weapons: [{ name: 'Oar' }, { ref: 'knife', bonus: 1 }, { ref: 'knife', bonus: 2 }],
    boats: [{ name: 'Gull' }, { name: 'Gull' }],
  },
})

function seatOf(character: Character): Seat {
  return { ...emptySeat('a-token'), characters: { [character.systemId]: character } }
}

/** Somebody changes something of the stored character, and it is kept as the rules take it. */
function change(pack: Pack, seat: Seat, change: (character: Character) => void = () => {}) {
  const changed = structuredClone(seat.characters[pack.id] ?? isa)
  change(changed)
  const { character, whole } = fitted(pack, seat, changed)
  seat.characters[pack.id] = character
  if (whole) seat.asMade[pack.id] = whole
  else Reflect.deleteProperty(seat.asMade, pack.id)
  return character
}

test('what changed rules drop comes back with the rules, whatever else was done meanwhile', () => {
  const seat = seatOf(isa)
  expect(change(usual, seat)).toEqual(isa)
  expect(seat.asMade).toEqual({})
  expect(change(reworked, seat)).toEqual(sanitizeCharacter(reworked, isa))
  // An evening is played: a row goes, another is changed, a third comes.
  change(reworked, seat, ({ lists }) => lists.weapons?.shift())
  change(reworked, seat, ({ lists }) => Object.assign(lists.weapons?.[0] ?? {}, { bonus: 3 }))
  change(reworked, seat, ({ lists }) => lists.weapons?.push({ name: 'Net' }))

  expect(change(usual, seat)).toEqual({
    ...isa,
    lists: {
      ...isa.lists,
      weapons: [{ ref: 'knife', bonus: 3 }, { ref: 'knife', bonus: 2 }, { name: 'Net' }],
    },
  })
  expect(seat.asMade).toEqual({})
})

test('what somebody chose anew stays, and what they took away doesn’t come back', () => {
  const seat = seatOf(isa)
  change(reworked, seat)
  change(reworked, seat, ({ fields, lists }) => {
    fields.calling = 'prowler'
    fields.story = 7
    lists.weapons = lists.weapons?.slice(0, 1) ?? []
  })
  const { fields, attributes, lists } = change(usual, seat)
  expect(fields).toMatchObject({ calling: 'prowler', story: '' })
  expect(attributes.heart).toBe(18)
  expect(lists.weapons).toEqual([{ name: 'Oar' }])
})

test('a fighter whose rules allow one weapon for an evening has both daggers after it', () => {
  const oneWeapon = emberCoast({
    lists: rawBlock('lists').map((list) =>
      list.key === 'weapons' ? { ...list, maxRows: 1 } : list,
    ),
  })
  const daggers = [{ ref: 'knife' }, { ref: 'knife' }]
  const seat = seatOf(sanitizeCharacter(usual, { lists: { weapons: daggers } }))
  const hurt = change(oneWeapon, seat, ({ resources }) =>
    Object.assign(resources, { hp: { value: 3 } }),
  )
  expect(hurt.lists.weapons).toEqual(daggers.slice(1))
  expect(change(usual, seat)).toMatchObject({
    lists: { weapons: daggers },
    resources: { hp: { value: 3 } },
  })
})

test('a tag that was removed from the rules comes back beside one that was put on meanwhile', () => {
  const { traits, ...catalogs } = rawCatalogs()
  const [gone, ...others] = Array.isArray(traits) ? traits : []
  const arms = [{ key: 'knife', name: 'Knife' }]
  const fewer = emberCoast({ catalogs: { ...catalogs, arms, traits: others } })
  const [first, second] = [{ ref: gone.key, name: 'Mine' }, { ref: gone.key }]
  const weapons = [{ name: 'Oar', tags: [first, second] }]
  const seat = seatOf(sanitizeCharacter(usual, { lists: { weapons } }))
  const added = { ref: others[0].key }
  change(fewer, seat)
  change(fewer, seat, ({ lists }) => lists.weapons?.[0]?.tags?.push(added))
  const tags = change(usual, seat).lists.weapons?.[0]?.tags
  expect(tags).toEqual([first, added, second])
})

test('spells that a caster had left are there again after an evening without their calling', () => {
  const seat = seatOf(isa)
  // Pages leave out what is full, and so it is by rules that allow none.
  change(reworked, seat, ({ resources }) => Reflect.deleteProperty(resources, 'slots1'))
  expect(change(usual, seat).resources.slots1).toEqual(isa.resources.slots1)
  expect(isa.resources.slots1?.value).toBeGreaterThan(0)
})

test('a tag that a retired column became can be taken off while something else waits', () => {
  const weapons = [{ name: 'Oar', magic: 2 }]
  const seat = seatOf({ ...isa, attributes: { grit: 18 }, lists: { weapons } })
  const tags = () => seat.characters[usual.id]?.lists.weapons?.[0]?.tags
  change(usual, seat)
  expect(tags()).toMatchObject([{ name: 'Magic +2' }])
  change(usual, seat, ({ lists }) => lists.weapons?.[0]?.tags?.pop())
  change(usual, seat)
  expect(tags()).toEqual([])
  expect(seat.asMade[usual.id]?.attributes.grit).toBe(18)
})
