import { expect, test } from 'vitest'
import { encodedName } from './encoded-name.ts'

test('a file name of any script survives being a header, cut between characters', () => {
  expect(decodeURIComponent(encodedName('Küche, 2. Stock.png'))).toBe('Küche, 2. Stock.png')
  const long = encodedName(`a${'🗺️'.repeat(40)}`)
  expect(long.length).toBeLessThanOrEqual(200)
  expect(decodeURIComponent(long)).toMatch(/^a(🗺️?)+$/u)
  expect(encodedName('broken \ud83d name')).toBe('broken%20%EF%BF%BD%20name')
})
