import { expect, test } from 'vitest'
import { secondsLeft, spelled } from './restart-countdown.ts'

const notice = { at: 5_000_000, inMs: 60_000, reason: '', minutes: 1, arrivedAt: 1000 }

test.each([
  ['counts by the duration, whatever the server’s clock says', notice, 2000, '59s'],
  ['never below nothing', notice, 900_000, '0s'],
  [
    'by the moment named, when there is no duration',
    { ...notice, at: 62_000, inMs: NaN },
    1000,
    '1:01',
  ],
])('%s', (_, info, now, words) => {
  expect(spelled(secondsLeft(info, now))).toBe(words)
})
