import { expect, test } from 'vitest'
import { choicesFor, isChoice, resolve } from './window-size.ts'

test.each([
  ['a 1080p screen with a taskbar', 1920, 1040, ['1600x900', '1366x768', '1280x720']],
  ['a screen just as big as the smallest size', 1280, 720, ['1280x720']],
  ['a screen that is a hair too low', 1280, 719.9, []],
  ['no screen', 0, 0, []],
  [
    'a 4K screen',
    3840,
    2160,
    ['3840x2160', '2560x1440', '1920x1080', '1600x900', '1366x768', '1280x720'],
  ],
])('%s is offered the sizes that it can show', (_, width, height, sizes) => {
  const offered = choicesFor({ width, height }).map(({ id }) => id)
  expect(offered).toEqual(['fit', 'fullscreen', ...sizes])
  expect(offered.every((id) => isChoice(id, { width, height }))).toBe(true)
  expect(isChoice('1024x768', { width, height })).toBe(false)
})

test('a saved choice means what today’s screen can show', () => {
  const laptop = { width: 1366, height: 740 }
  expect(resolve({ window: '2560x1440' }, laptop)).toMatchObject({ id: 'fit', kind: 'fit' })
  expect(resolve({ window: '1280x720' }, laptop)).toMatchObject({ kind: 'size', width: 1280 })
  expect(resolve({ window: 'fullscreen' }, {})).toMatchObject({ kind: 'fullscreen' })
  for (const unreadable of [null, 'fit', {}, { window: 3 }, { window: ['1280x720'] }]) {
    expect(resolve(unreadable, laptop)).toMatchObject({ id: 'fit', kind: 'fit' })
  }
})
