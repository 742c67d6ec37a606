import { scryptSync } from 'node:crypto'
import { expect, test } from 'vitest'
import { slowHash } from './hash.ts'

const salt = Buffer.from('a grain of salt!')
const cost = { N: 16_384, r: 8, p: 1 }

test('a hash is the same however many wait, and a guesser keeps nobody else waiting', async () => {
  const done: string[] = []
  const ask = async (from: string) => {
    const hash = await slowHash('open', salt, { ...cost, length: 32 }, from)
    done.push(from)
    return hash.toString('hex')
  }
  const crowd = Array.from({ length: 24 }, () => ask('guesser'))
  const hashes = await Promise.all([...crowd, ask('player')])
  expect(new Set(hashes)).toEqual(new Set([scryptSync('open', salt, 32, cost).toString('hex')]))
  // Three were under way already, and a few more may end before the player's.
  expect(done.indexOf('player')).toBeLessThan(12)
})

test('a hash that can’t be made gives its place free', async () => {
  const wrong = { N: 3, r: 8, p: 1, length: 32 }
  for (let times = 0; times < 4; times++) {
    await expect(slowHash('open', salt, wrong, 'somebody')).rejects.toThrow()
  }
  expect(await slowHash('open', salt, { ...cost, length: 32 }, 'somebody')).toHaveLength(32)
})
