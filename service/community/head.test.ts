import { expect, test } from 'vitest'
import { summarise } from './head.ts'

const long = `${'word '.repeat(21)}${'x'.repeat(60)}`

const SUMMARIES = [
  ['', ''],
  [' **_`` >\n# ', ''],
  ['**Who** sails\n\n- to the *coast*?', 'Who sails - to the coast?'],
  ['See [the map](https://maps.example/a) and [](https://b.example).', 'See the map and .'],
  ['3 > 2, snake_case', '3 2, snakecase'],
  ['a'.repeat(155), 'a'.repeat(155)],
  ['a'.repeat(156), `${'a'.repeat(155)}…`],
  [long, `${'word '.repeat(21).trim()}…`],
  [`${'a'.repeat(100)} ${'b'.repeat(90)}`, `${'a'.repeat(100)} ${'b'.repeat(54)}…`],
] as const

test('a thread’s opening becomes one short line of plain text', () => {
  for (const [body, summary] of SUMMARIES) expect(summarise({ body })).toBe(summary)
})

test('a link is found where the plain pattern finds it', () => {
  for (let round = 0; round < 20_000; round++) {
    const signs = Array.from({ length: 14 }, () => '[]()a'[Math.floor(Math.random() * 5)])
    const body = signs.join('')
    expect(summarise({ body })).toBe(body.replace(/\[([^\]]*)\]\([^)]*\)/g, '$1'))
  }
})

test('a body made to be slow costs no table a moment', () => {
  const bodies = ['['.repeat(8000), '[]('.repeat(2666), `${'['.repeat(4000)}${'('.repeat(4000)}`]
  const before = process.cpuUsage()
  for (let visit = 0; visit < 100; visit++) for (const body of bodies) summarise({ body })
  // As that pattern, the three take some eighty milliseconds each time.
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(1500)
})
