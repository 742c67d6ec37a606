import { expect, test } from 'vitest'
import { askedFace, rollD20, rollingDie, rollSequence } from './roll.ts'

test('every face is equally likely, whatever the source of numbers gives', () => {
  const faces = new Map<number, number>()
  for (let bits = 0; bits < 200; bits++) {
    const face = rollD20(() => bits)
    faces.set(face, (faces.get(face) ?? 0) + 1)
  }
  expect([...faces].sort(([a], [b]) => a - b)).toEqual(
    Array.from({ length: 20 }, (_, at) => [at + 1, 10]),
  )
  // Numbers beyond the last full score are drawn again.
  const draws = [4_294_967_295, 4_294_967_280, 19]
  expect(rollD20(() => draws.shift() ?? 0)).toBe(20)
  for (const source of [() => null, () => 4_294_967_295]) {
    expect(rollD20(source)).toBeGreaterThanOrEqual(1)
    expect(rollD20(source)).toBeLessThanOrEqual(20)
  }
})

test.each([
  ['?splash-roll=20', 20],
  ['?splash=fold&splash-roll=1', 1],
  ['?splash-roll=21', null],
  ['?splash-roll=0', null],
  ['?splash-roll=4.5', null],
  ['', null],
])('the address %s asks for %s', (search, face) => {
  expect(askedFace(search)).toBe(face)
})

test('the die shows thirteen faces and comes to rest on the one it rolled', () => {
  for (const face of [1, 2, 3, 20]) {
    const faces = rollSequence(face)
    expect(faces).toHaveLength(13)
    expect(faces.at(-1)).toBe(face)
    expect(faces.every((each) => each >= 1 && each <= 20)).toBe(true)
  }
  expect(rollSequence(3).slice(0, 4)).toEqual([3, 10, 17, 4])
  expect(rollingDie(0, true)).toMatchObject({ x: -69, opacity: 0, scale: 0.55, at: 0 })
  const { x, y, ...rest } = rollingDie(1, false)
  expect(rest).toEqual({ opacity: 1, turn: 0, scale: 1, at: 12 })
  expect([x, y].map(Math.round).map(Math.abs)).toEqual([0, 0])
})
