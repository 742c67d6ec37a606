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
  const { character, leftovers, lost } = fitted(pack, seat, changed)
  seat.characters[pack.id] = character
  seat.leftovers[pack.id] = leftovers
  return { character, lost }
}

test('what changed rules drop comes back with the rules, whatever else was done meanwhile', () => {
  const seat = seatOf(isa)
  expect(change(usual, seat)).toEqual({ character: isa, lost: false })
  const { character, lost } = change(reworked, seat)
  expect(character).toEqual(sanitizeCharacter(reworked, isa))
  expect(lost).toBe(true)
  // An evening is played: a row goes, another is changed, a third comes.
  change(reworked, seat, ({ lists }) => lists.weapons?.shift())
  change(reworked, seat, ({ lists }) => Object.assign(lists.weapons?.[0] ?? {}, { bonus: 3 }))
  expect(change(reworked, seat, ({ lists }) => lists.weapons?.push({ name: 'Net' })).lost).toBe(
    false,
  )

  expect(change(usual, seat).character).toEqual({
    ...isa,
    lists: {
      ...isa.lists,
      weapons: [{ ref: 'knife', bonus: 3 }, { ref: 'knife', bonus: 2 }, { name: 'Net' }],
    },
  })
  expect(seat.leftovers[usual.id]).toEqual([])
})

test('what somebody chose anew stays, and what they took away doesn’t come back', () => {
  const seat = seatOf(isa)
  change(reworked, seat)
  change(reworked, seat, ({ fields, lists }) => {
    fields.calling = 'prowler'
    fields.story = 7
    lists.weapons = lists.weapons?.slice(0, 1) ?? []
  })
  const { fields, attributes, lists } = change(usual, seat).character
  expect(fields).toMatchObject({ calling: 'prowler', story: '' })
  expect(attributes.heart).toBe(18)
  expect(lists.weapons).toEqual([{ name: 'Oar' }])
})
