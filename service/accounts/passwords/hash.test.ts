import { scryptSync } from 'node:crypto'
import { expect, test, vi } from 'vitest'
import { hashPassword, needsRehash, verifyPassword } from './hash.ts'

// The same, by a hundredth of the memory.
vi.mock(import('../../../ground/secrets/hash.ts'), async (original) => {
  const { slowHash } = await original()
  return {
    slowHash: (password, salt, settings, from) =>
      slowHash(password, salt, { ...settings, N: Math.min(Number(settings.N), 1024) }, from),
  }
})

/** As an account may still hold it from years ago. */
function olderHash(password: string, logN = 10): string {
  const key = scryptSync(password, 'salt', 64, { N: 2 ** logN, r: 8, p: 1 })
  return `scrypt$${logN}$8$1$${Buffer.from('salt').toString('base64')}$${key.toString('base64')}`
}

test('a password opens only its own hash, on every keyboard, and never the same way twice', async () => {
  const password = 'Café lanterns'
  const [stored, again] = await Promise.all([
    hashPassword(password, 'ann'),
    hashPassword(password, 'ann'),
  ])
  expect(stored).toMatch(/^scrypt\$17\$8\$1\$.{24}\$.{88}$/)
  expect(stored).not.toBe(again)
  expect(await verifyPassword('Cafe\u0301 lanterns', stored, 'ann')).toBe(true)
  expect(await verifyPassword('Cafe lanterns', stored, 'ann')).toBe(false)
  expect(needsRehash(stored)).toBe(false)
})

test.each([
  ['an older hash', olderHash('open'), true],
  ['one that asks for too much', olderHash('open').replace('$10$', '$23$'), false],
  ['one that was cut', olderHash('open').slice(0, -8), false],
  ['none at all', '', false],
])('%s is due for a new one', async (_, stored, opens) => {
  expect([needsRehash(stored), await verifyPassword('open', stored, 'ann')]).toEqual([true, opens])
})
