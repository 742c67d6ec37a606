import { existsSync, mkdirSync, mkdtempSync, readdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { thinOut } from './earlier.ts'

let earlier: string
beforeEach(() => {
  earlier = mkdtempSync(join(tmpdir(), 'earlier-'))
})

const DAY = 86_400_000
/** Counted back from a Sunday. */
const day = (back: number) =>
  new Date(Date.UTC(2026, 2, 29) - back * DAY).toISOString().slice(0, 10)

function put(game: string, days: number[], size = 1): void {
  for (const back of days) {
    mkdirSync(join(earlier, day(back)), { recursive: true })
    writeFileSync(join(earlier, day(back), `${game}.json`), 'x'.repeat(size))
  }
}

const daysOf = (game: string) =>
  readdirSync(earlier).filter((name) => existsSync(join(earlier, name, `${game}.json`)))

const from = (first: number, count: number, step = 1) =>
  Array.from({ length: count }, (_, index) => first + index * step)

test('the last seven days stay, then the last of each week, and a game that rests loses none', () => {
  put('daily', from(0, 100))
  put('weekly', from(2, 30, 7))
  put('resting', from(900, 7))
  mkdirSync(join(earlier, 'notes'))
  thinOut(earlier)
  expect(daysOf('daily')).toEqual([...from(0, 7), ...from(7, 11, 7)].map(day).sort())
  expect(daysOf('weekly')).toEqual(from(2, 12, 7).map(day).sort())
  expect(daysOf('resting')).toHaveLength(7)
  expect(existsSync(join(earlier, 'notes'))).toBe(true)
  expect(readdirSync(earlier)).not.toContain(day(99))
})

test('all of them together have a bound, and no long campaign costs another game its only copy', () => {
  put('long', from(0, 7), 100)
  put('short', [900], 100)
  thinOut(earlier, 350)
  expect(daysOf('long')).toEqual([day(1), day(0)])
  expect(daysOf('short')).toEqual([day(900)])
})
