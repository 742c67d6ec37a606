/*
 * Misspells names in a pack that are looked up during play, and checks that each slip yields a
 * warning with the right suggestion while the pack still loads. One complete pack, whose loose
 * names all resolve, is the base of both tests. The first test expects no problems from it. The
 * second spoils one name at a time in its JSON text, so it leans on the first: a problem in the
 * base would turn up in every row.
 */
import { expect, test } from 'vitest'
import { loadTiny, problemsOf } from '../fixtures/tiny-pack.ts'

/** Casts, rests and levels up. */
const PLAYABLE = {
  derived: [{ key: 'magicDC', name: 'Magic DC', formula: '8 + str' }],
  resources: [
    { key: 'hp', name: 'Hit Points', max: 10, recover: { short: 'level', long: 'all' } },
    { key: 'slots1', name: 'Slots', max: 2 },
    { key: 'pact', name: 'Pact slots', max: 1 },
  ],
  lists: [
    {
      key: 'spells',
      name: 'Spells',
      columns: [
        { key: 'circle', name: 'Circle', type: 'number' },
        { key: 'most', name: 'Most', type: 'number' },
        { key: 'ability', name: 'Save', type: 'select', options: ['—', 'Strength'] },
        { key: 'half', name: 'Half', type: 'boolean' },
        { key: 'back', name: 'Back after', type: 'select', options: ['Short Rest', 'Long Rest'] },
      ],
      casting: {
        levelColumn: 'circle',
        slotPrefix: 'slots',
        pactSlots: 'pact',
        pactLevel: 'level',
      },
      recharge: { column: 'circle', max: 'most', when: 'back', short: ['Short Rest'] },
      rolls: [
        { key: 'burn', formula: '2d6', save: 'ability', saveDC: 'magicDC', halfOnSave: 'half' },
      ],
    },
  ],
  catalogs: { gifts: [{ key: 'sight' }] },
  rests: { hitDice: { resource: 'slots1', heals: 'hp', die: 'str', bonus: 'level' } },
  leveling: {
    field: 'level',
    hitDie: 'str',
    average: 'hitDie / 2 + 1',
    perLevel: 'resources.hp.max',
    list: 'spells',
    levelColumn: 'circle',
    rollColumn: 'most',
    choices: [{ key: 'gift', kind: 'field', field: 'level', catalog: 'gifts', at: 'level == 4' }],
  },
}

test('names that are looked up in play are no problem while something holds them', () => {
  expect(problemsOf(PLAYABLE)).toEqual([])
})

// Each row holds the text to find, its misspelling, the path of the warning and the name the hint
// offers. In the slotPrefix row the checker looks up "slot1", so the hint is the resource "slots1"
// and not the prefix "slots".
test.each([
  ['"save":"ability"', '"save":"abillity"', 'lists.0.rolls.0.save', 'ability'],
  ['"saveDC":"magicDC"', '"saveDC":"magicDc"', 'lists.0.rolls.0.saveDC', 'magicDC'],
  ['"halfOnSave":"half"', '"halfOnSave":"hafl"', 'lists.0.rolls.0.halfOnSave', 'half'],
  ['"levelColumn":"circle"', '"levelColumn":"cirlce"', 'lists.0.casting.levelColumn', 'circle'],
  ['"slotPrefix":"slots"', '"slotPrefix":"slot"', 'lists.0.casting.slotPrefix', 'slots1'],
  ['"pactSlots":"pact"', '"pactSlots":"pacts"', 'lists.0.casting.pactSlots', 'pact'],
  ['"pactLevel":"level"', '"pactLevel":"levle"', 'lists.0.casting.pactLevel', 'level'],
  ['"short":["Short Rest"]', '"short":["Short rest"]', 'lists.0.recharge.short.0', 'Short Rest'],
  ['"short":"level"', '"short":"levle"', 'resources.0.recover.short', 'level'],
  ['"bonus":"level"', '"bonus":"levle"', 'rests.hitDice.bonus', 'level'],
  ['"hitDie":"str"', '"hitDie":"srt"', 'leveling.hitDie', 'str'],
  ['"at":"level == 4"', '"at":"levle == 4"', 'leveling.choices.0.at', 'level'],
])('%s written as %s is a warning', (right, wrong, path, meant) => {
  // With a string as pattern, replace changes only the first match. "levelColumn":"circle" stands
  // under casting and again under leveling; casting comes first in PLAYABLE, so that one is
  // spoiled.
  const { ok, problems } = loadTiny(JSON.parse(JSON.stringify(PLAYABLE).replace(right, wrong)))
  expect(problems).toEqual([
    expect.objectContaining({ severity: 'warning', path, hint: `did you mean "${meant}"?` }),
  ])
  // A warning must not stop the pack from loading.
  expect(ok).toBe(true)
})
