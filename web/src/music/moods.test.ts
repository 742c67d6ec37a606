import { expect, test } from 'vitest'
import { barOf, moodTable, nextBar, type Sound, soundsOfBar } from './moods.ts'
import { placeInTrack } from './place-in-track.ts'

const voices = (mood: string, bar: number) => {
  const found = moodTable[mood]
  const counts: Partial<Record<Sound['voice'], number>> = {}
  for (const { voice } of found ? soundsOfBar(found, bar) : []) {
    counts[voice] = (counts[voice] ?? 0) + 1
  }
  return counts
}

test.each([
  ['tavern', 0, { pad: 3 }],
  ['dungeon', 0, { pad: 3, kick: 1 }],
  ['dungeon', 1, { pad: 3 }],
  ['battle', 6, { pad: 3, kick: 4, hat: 6 }],
  ['battle', 7, { pad: 3, kick: 8, hat: 6 }],
  ['wilds', 4, { pad: 3, air: 1 }],
])('in %s, bar %i has the instruments of that mood', (mood, bar, expected) => {
  const { pluck = 0, ...rest } = voices(mood, bar)
  expect(rest).toEqual(expected)
  expect(pluck).toBeLessThanOrEqual(8)
})

test('every screen plays the same notes in a bar, and each bar has its own', () => {
  const battle = moodTable.battle
  if (!battle) throw new Error('There is no battle.')
  const plucked = (bar: number) => soundsOfBar(battle, bar).filter(({ voice }) => voice === 'pluck')
  expect(plucked(20)).toEqual(plucked(20))
  expect(plucked(20)).not.toEqual(plucked(21))
  for (const { at } of soundsOfBar(battle, 7)) expect(at).toBeLessThan(barOf(battle))
  // The first chord stands on the root, and its third note an octave lower for the drums.
  const pads = soundsOfBar(battle, 0).flatMap((sound) =>
    sound.voice === 'pad' ? [Math.round(sound.frequency)] : [],
  )
  expect(pads).toEqual([110, 131, 82])
})

test.each([
  [10, 60, true, 10],
  [130, 60, true, 10],
  [130, 60, false, null],
  [-2, 60, false, 0],
  [10, Number.NaN, false, 10],
])(
  'a track that began %i s ago and is %f s long (again and again: %s) is at %s',
  (elapsed, duration, loop, place) => {
    expect(placeInTrack(elapsed, duration, loop)).toBe(place)
  },
)

test.each([
  [11, 6, 1],
  [6, 3, 0],
  [6.04, 3, -0.04],
  [-5, 0, 0],
])('who comes %f s after the start begins with bar %i of two seconds', (since, number, wait) => {
  const next = nextBar(since, 2, 100)
  expect(next.number).toBe(number)
  expect(next.at).toBeCloseTo(100.05 + wait)
})
