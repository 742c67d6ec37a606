// A file crosses ways up that are made up here, as narrow and as long as those of people's homes.
import { expect, test } from 'vitest'
import { learn, startPace } from './pace.ts'

const PIECE = 11_000
const PIECES = 500

/** The share of the way up that the file made use of, and how long a word said meanwhile waited at most. */
function cross(bytesPerMs: number, thereAndBack: number): { used: number; wait: number } {
  const pace = startPace()
  /** Those under way, by when they will have come. */
  const coming: { at: number; came: number; ofSoMany: number }[] = []
  let [now, free, asked, wait] = [0, 0, 0, 0]
  while (asked < PIECES || coming.length > 0) {
    while (asked < PIECES && coming.length < pace.atOnce) {
      asked += 1
      const leaves = Math.max(free, now + thereAndBack / 2)
      free = leaves + PIECE / bytesPerMs
      wait = Math.max(wait, free - (now + thereAndBack / 2))
      coming.push({ at: now, came: free + thereAndBack / 2, ofSoMany: coming.length + 1 })
    }
    const next = coming.shift()
    if (!next) break
    now = next.came
    learn(pace, now - next.at, next.ofSoMany)
  }
  return { used: (PIECES * PIECE) / bytesPerMs / now, wait }
}

test.each([
  [0.5, 30],
  [2, 10],
  [2, 150],
  [2, 600],
  [10, 50],
  [50, 10],
])(
  'a way up of %d Mbit/s, %d ms long, is made use of, and no word waits for long',
  (mbit, length) => {
    const { used, wait } = cross((mbit * 1e6) / 8000, length)
    expect(used).toBeGreaterThan(0.75)
    expect(wait).toBeLessThan(400)
  },
)
