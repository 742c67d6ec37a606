import { expect, test } from 'vitest'
import { oneAtATime } from './one-at-a-time.ts'

test('whoever asks while it runs gets one more run together, which knows what they changed', async () => {
  const ends: (() => void)[] = []
  const run = oneAtATime(async () => {
    const number = ends.length + 1
    await new Promise<void>((end) => ends.push(end))
    return number
  })
  const answers = Promise.all([run(), run(), run()])
  expect(ends).toHaveLength(1)
  ends[0]?.()
  await expect.poll(() => ends.length).toBe(2)
  const later = run()
  ends[1]?.()
  await expect.poll(() => ends.length).toBe(3)
  ends[2]?.()
  expect(await answers).toEqual([1, 2, 2])
  expect(await later).toBe(3)
})

test('a run that fails holds up nobody', async () => {
  let runs = 0
  const run = oneAtATime(async () => {
    if (++runs === 1) throw new Error('The line is down.')
    return runs
  })
  const [first, second] = await Promise.allSettled([run(), run()])
  expect(first.status).toBe('rejected')
  expect(second).toMatchObject({ value: 2 })
})
