import { expect, test } from 'vitest'
import { begin, did, finished, type GuideAction, STEPS } from './guide.ts'

const linesOf = (...steps: string[]) =>
  steps.flatMap((id) => STEPS.find((step) => step.id === id)?.say ?? [])

test('a newcomer is led from the first word to a character, one thing at a time', () => {
  let turn = begin()
  expect(turn.say).toEqual(linesOf('welcome', 'chat'))
  const steps: [GuideAction, string][] = [
    ['chat', 'roll'],
    ['roll', 'build'],
    ['character', 'done'],
  ]
  for (const [action, next] of steps) {
    expect(finished(turn.state)).toBe(false)
    turn = did(turn.state, action, { wanderCount: 0 })
    expect(turn.say).toEqual(linesOf(next))
  }
  expect(finished(turn.state)).toBe(true)
  expect(did(turn.state, 'chat', { wanderCount: 0 })).toEqual({ state: turn.state, say: [] })
})

test('who does other things first is reminded once, and loses no step', () => {
  const { state } = begin()
  const reminded = [1, 2, 3, 4].map((wanderCount) => did(state, 'roll', { wanderCount }))
  const nudge = STEPS.find(({ id }) => id === 'chat')?.nudge
  expect(reminded.map(({ say }) => say)).toEqual([[], [], [nudge], []])
  expect(reminded.at(-1)?.state).toBe(state)
})
