import { expect, test } from 'vitest'
import { createErrands, type Errand } from './errands.ts'

const begun = () => createErrands(() => {})
const endOf = (errand: Errand) => Promise.race([errand.answer, Promise.resolve('on its way')])

test('what is never answered ends with one’s own entry, a notice, or the answer to anything sent later', async () => {
  const errands = begun()
  const said = ['character:roll', 'chat', 'gm:kick', 'roll', 'chat'].map((event) =>
    errands.begin(event, {}, false),
  )
  const ends = () => Promise.all(said.map(endOf))
  const isOpen = async () => (await ends()).map((end) => end === 'on its way')
  errands.entryCame('chat')
  expect(await isOpen()).toEqual([false, false, true, true, true])
  errands.entryCame('notice')
  expect(await isOpen()).toEqual([false, false, false, true, true])
  errands.begin('room:heard', {}, true).end({ ok: true })
  expect(await isOpen()).toEqual([false, false, false, false, false])
})

test('a page that joins anew learns of each press whether the table had heard it', async () => {
  const errands = begun()
  const ask = () => errands.begin('shop:buy', { id: 'rope' }, true)
  const fates = async (heard: string | undefined, ...sent: Errand[]) => {
    errands.joinedAnew(sent, heard)
    return Promise.all(sent.map(async ({ answer }) => (await answer).error))
  }
  errands.joinedAnew([], 'another page 7')
  expect(await fates('another page 7', ask())).toEqual([expect.stringMatching(/never reached/)])
  const [roll, buy] = [errands.begin('roll', {}, false), ask()]
  expect(await fates(errands.markOf(buy), roll, buy, ask())).toEqual([
    undefined,
    expect.stringMatching(/answer was lost/),
    expect.stringMatching(/never reached/),
  ])
  // Somebody else sat there meanwhile, or an older host doesn't say.
  for (const heard of ['a third page 2', undefined]) {
    expect(await fates(heard, ask())).toEqual([expect.stringMatching(/didn’t answer/)])
  }
})
