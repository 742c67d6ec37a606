import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { nameOf, plainText, text, trimmed } from './read.ts'

setFlagsFromString('--expose-gc')
const collect = runInNewContext('gc')

function memory(): number {
  collect()
  return process.memoryUsage().heapUsed
}

test.each([
  ['text', text],
  ['trimmed', trimmed],
  ['nameOf', nameOf],
  ['plainText', plainText],
])('what %s leaves of a megabyte takes no more memory than it holds', (_, read) => {
  const before = memory()
  const kept = Array.from({ length: 20 }, (_, place) => {
    const words = `The ${place}th of its name`
    const filling = place % 2 ? ' ' : 'and so on '
    return read(words + filling.repeat(1_000_000 / filling.length), 30)
  })
  expect(memory() - before).toBeLessThan(3_000_000)
  expect(kept).toHaveLength(20)
})
