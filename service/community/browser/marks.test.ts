import { expect, test } from 'vitest'
import { blocksOf, marksOf } from './marks.ts'

/** A line as it is drawn, each mark in brackets of its kind. */
const drawn = (line: string) =>
  marksOf(line)
    .map((mark) => {
      if (mark.kind === 'text') return mark.words
      return `{${mark.kind} ${mark.words}${mark.kind === 'link' ? ` > ${mark.address}` : ''}}`
    })
    .join('')

test.each([
  ['a **bold** and *soft* `word`', 'a {bold bold} and {italic soft} {code word}'],
  ['***salt***', '*{bold salt}*'],
  ['**', '**'],
  ['**half* and 2 * 3', '*{italic half} and 2 * 3'],
  ['`*not soft*` [*map*](https://a.example)', '{code *not soft*} {link *map* > https://a.example}'],
  ['[a](HTTPS://a.example/b_(c))', '{link a > HTTPS://a.example/b_(c})'],
  ['[[a] [b](http://b.example)!', '[[a] {link b > http://b.example}!'],
  ['[](https://a.example)', '[](https://a.example)'],
  ['[a](https://)', '[a](https://)'],
  ['[a](https://a.example b)', '[a](https://a.example b)'],
  ['[a](javascript:alert(1))', '[a](javascript:alert(1))'],
  ['[a](data:text/html,x) [b](//b.example)', '[a](data:text/html,x) [b](//b.example)'],
  ['<b>a</b> # 1. _b_', '<b>a</b> # 1. _b_'],
])('%s', (line, marks) => {
  expect(drawn(line)).toBe(marks)
})

test('a block is a list or a quote only when each of its lines is', () => {
  const text = '- one\n  * two\n\n\n- one\ntwo\n\n> a\n>b\n\n> a\nb'
  expect(blocksOf(text)).toEqual([
    { kind: 'list', lines: ['one', 'two'] },
    { kind: 'paragraph', lines: ['- one', 'two'] },
    { kind: 'quote', lines: ['a', 'b'] },
    { kind: 'paragraph', lines: ['> a', 'b'] },
  ])
})

test('marks are found where one plain pattern finds them', () => {
  const pattern = /`([^`]+)`|\*\*([^*]+)\*\*|\*([^*]+)\*|\[([^\]]+)\]\((https?:\/\/[^\s)]+)\)/gi
  const pieces = ['[', ']', '](', '](http://', 'HTTPS://', ')', '*', '**', '`', 'a', ' ']
  for (let round = 0; round < 20_000; round++) {
    const picked = Array.from({ length: 12 }, () => Math.floor(Math.random() * pieces.length))
    const line = picked.map((place) => pieces[place]).join('')
    const found = line.replace(pattern, (_, code, bold, italic, words, address) => {
      if (code) return `{code ${code}}`
      if (bold) return `{bold ${bold}}`
      return italic ? `{italic ${italic}}` : `{link ${words} > ${address}}`
    })
    expect(drawn(line)).toBe(found)
  }
})

// Ten times the longest post: read once, it takes a few milliseconds; as a pattern, several seconds.
test.each(['[', '[a](http://b'])('a post of nothing but "%s" holds up nobody', (piece) => {
  const line = piece.repeat(80_000 / piece.length)
  const before = process.cpuUsage()
  marksOf(`${line} )`)
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(500)
})
