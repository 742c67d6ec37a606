import { expect, test } from 'vitest'
import { megabytes, size } from './size.ts'

test.each([
  [size, undefined, ''],
  [size, 968_704, '946 KB'],
  [size, 1_048_576, '1 MB'],
  [size, 82_837_504, '79 MB'],
  [megabytes, 0, '1 MB'],
  [megabytes, 432_013_312, '412 MB'],
  [megabytes, 1_610_612_736, '1.5 GB'],
])('%o of %s bytes reads "%s"', (words, bytes, text) => {
  expect(words(bytes ?? 0)).toBe(text)
})
