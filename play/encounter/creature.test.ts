import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { readCreature } from './creature.ts'
import { play } from './fixtures/play.ts'

test.each(['srd-5-2', 'fantasy-d20', 'kessary'])('every creature of %s is read whole', (game) => {
  const { creatures } = JSON.parse(readFileSync(`systems/${game}.bestiary.json`, 'utf8'))
  expect(creatures.map(readCreature)).toMatchObject(creatures)
})

test('a creature written carelessly can still fight', () => {
  const { core, room, sit, who } = play()
  const gm = sit('Gia', { isGM: true })
  const written = {
    key: 'gull',
    name: 'Gull',
    cr: 2,
    saves: [],
    immunities: 'Cold',
    traits: {},
    actions: { name: 'Peck' },
    bonusActions: [
      null,
      {
        name: 'Dive',
        attack: { bonus: '3.5' },
        damage: [{ dice: '1d4' }, 'Cold'],
        save: 'Dexterity',
      },
    ],
  }
  core.bestiaryFor = () => [readCreature(written) ?? expect.fail()]
  core.encounters.addCreature(room, 'gull', 2, true)
  const { id } = who('Gull 1')
  const dive = { combatantId: id, action: 0, targetId: who('Gull 2').id, mode: null }
  expect(core.encounters.monsterRoll(room, gm, { ...dive, part: 'attack' })).toEqual({ ok: true })
  expect(room.log.at(-1)).toMatchObject({ formula: '1d20+3', outcome: expect.any(String) })
  expect(core.encounters.view(room, true).combatants[0]).toMatchObject({
    ac: 10,
    creature: { cr: '2', traits: [], immunities: [], actions: [{ name: 'Dive', save: null }] },
  })
  expect(readCreature({ name: 'Nobody' })).toBeNull()
})
