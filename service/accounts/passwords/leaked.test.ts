import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { leakedProblem } from './leaked.ts'

const hash = createHash('sha1').update('open sesame').digest('hex').toUpperCase()

test('a provider learns five digits of a hash, and a leaked password is told how often', async () => {
  const asked: string[] = []
  const ask = (lines: string, status = 200) =>
    leakedProblem('open sesame', {
      client: async (address) => {
        asked.push(String(address))
        return new Response(lines, { status })
      },
    })
  const found = (times: number) => `0000:3\r\n${hash.slice(5)}:${times}\r\nFFFF:0`
  expect(await ask(found(1_234_567))).toContain('in 1,234,567 data breaches,')
  expect(await ask(found(1))).toContain('in 1 data breach,')
  expect(await ask('0000:3')).toBeNull()
  expect(await ask(found(9), 503)).toBeNull()
  expect(new Set(asked)).toEqual(
    new Set([`https://api.pwnedpasswords.com/range/${hash.slice(0, 5)}`]),
  )
})
