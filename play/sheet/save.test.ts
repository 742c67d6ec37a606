import { expect, test, vi } from 'vitest'
import { blankCharacter } from '../../engine/index.ts'
import { TERMS } from '../../ground/language/terms.ts'
import { play } from '../encounter/fixtures/play.ts'
import { addToken } from '../map/tokens.ts'
import { saveForPlayer, saveOwn } from './save.ts'

function table() {
  const at = play()
  const [gm, ann] = [at.sit('Gia', { isGM: true }), at.sit('Ann')]
  const save = (character: unknown, more = {}) => {
    const deed = { room: at.room, by: ann, owner: ann }
    return saveOwn(at.core, deed, { character, ...more })
  }
  const saveAsGM = (character: unknown) => {
    const deed = { room: at.room, by: gm, owner: ann }
    return saveForPlayer(at.core, deed, character)
  }
  const kept = () => ann.characters[at.pack.id]
  return { ...at, gm, ann, save, saveAsGM, kept }
}

test('a seat without a character gets a blank one, and a character of another game changes nothing', () => {
  const { pack, save, kept } = table()
  expect(save(null)).toMatchObject({ created: true, character: { name: 'New Character' } })
  expect(save({ ...blankCharacter(pack), name: 'Ada' })).toMatchObject({ created: false })
  const before = kept()
  const foreign = { ...before, systemId: 'kessary', name: 'Bo' }
  expect(save(foreign)).toMatchObject({ created: false, character: { name: 'Ada' } })
  expect(kept()).toBe(before)
})

test('a built character starts with all it has, and later saves leave its wounds alone', () => {
  const { core, room, pack, ann, sent, save, kept } = table()
  addToken(room, { label: 'Ada', seatId: ann.id })
  core.guideSaw = vi.fn()
  const built = { ...blankCharacter(pack), name: 'Ada', resources: { hp: { value: 3 } } }
  const wizard = { ...built, fields: { ...built.fields, class: 'wizard', level: 1 } }
  save(wizard, { fresh: 1 })
  expect(kept()?.resources.hp).toEqual({ value: 3 })
  expect(core.guideSaw).not.toHaveBeenCalled()
  save(wizard, { fresh: true })
  expect(kept()?.resources).toMatchObject({ hp: { value: 6 }, slots1: { value: 2 } })
  expect(core.guideSaw).toHaveBeenCalledWith(expect.anything(), ann, 'character')
  // Who starts anew is known so at the table.
  sent.length = 0
  save(blankCharacter(pack), { fresh: true })
  expect(room.tokens).toMatchObject([{ label: 'Ann' }])
  expect(sent.map(({ event }) => event)).toContain('players')
})

test('a refused name stores nothing', () => {
  const { pack, save, saveAsGM, kept } = table()
  const rude = { ...blankCharacter(pack), name: TERMS[0]?.term }
  const refusal = { error: expect.stringMatching(/^That character name can’t be used here\./) }
  expect(save(rude)).toEqual(refusal)
  expect(kept()).toBeUndefined()
  save({ ...rude, name: 'Ada' })
  expect(saveAsGM(rude)).toEqual(refusal)
  expect(kept()?.name).toBe('Ada')
})

test('the GM’s edit reaches the player’s open sheet, and only of a character that is there', () => {
  const { pack, ann, sent, save, saveAsGM } = table()
  const character = { ...blankCharacter(pack), name: 'Ada' }
  expect(saveAsGM(character)).toEqual({ error: 'That character isn’t here any more.' })
  save(character)
  sent.length = 0
  expect(saveAsGM({ ...character, systemId: 'kessary' })).toEqual({
    error: 'That character is for another game system.',
  })
  expect(saveAsGM({ ...character, name: 'Ada II' })).toMatchObject({
    character: { name: 'Ada II' },
  })
  expect(sent.map(({ event, to }) => [event, to])).toEqual([
    ['character:changed', [ann.socketId]],
    ['players', ['table']],
  ])
})

test('wounds that are written onto a sheet show on its token at once', () => {
  const { core, room, pack, gm, ann, sent, save, saveAsGM } = table()
  const character = { ...blankCharacter(pack), name: 'Ada' }
  save(character)
  addToken(room, { label: 'Ada', seatId: ann.id })
  const most = core.resolveCharacter(pack, character).resources.find(({ key }) => key === 'hp')?.max
  const hurt = () =>
    sent
      .splice(0)
      .flatMap(({ event, to, payload }) =>
        event === 'room' && to.includes(gm.socketId) ? [payload] : [],
      )
  hurt()
  save({ ...character, fields: { ...character.fields, notes: 'Likes tea.' } })
  expect(hurt()).toEqual([])
  const half = { ...character, resources: { hp: { value: (most ?? 0) / 2 } } }
  save(half)
  expect(hurt()).toMatchObject([{ tokens: [{ hurt: 0.5 }] }])
  saveAsGM(character)
  expect(hurt()).toMatchObject([{ tokens: [{ hurt: 1 }] }])
})
