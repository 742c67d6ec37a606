import { expect, test } from 'vitest'
import { sizeOf } from './sizes.ts'

test.each([
  [100, '1 KB'],
  [1536, '2 KB'],
  [524_288_000, '500.0 MB'],
  [2_147_483_648, '2.0 GB'],
])('%d bytes read "%s"', (bytes, words) => {
  expect(sizeOf(bytes)).toBe(words)
})
