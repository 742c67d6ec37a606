import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { latestOnly } from './latest-only.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('of many values in a row the first goes out at once and the last a second later', async () => {
  const sent: number[] = []
  const ask = latestOnly(async (value: number) => void sent.push(value), 1000)
  for (let value = 0; value <= 10; value++) ask(value)
  expect(sent).toEqual([0])
  await vi.advanceTimersByTimeAsync(999)
  expect(sent).toEqual([0])
  await vi.advanceTimersByTimeAsync(5000)
  expect(sent).toEqual([0, 10])
})

test('nothing is asked again before the answer came, nor once it is stopped', async () => {
  const answers: (() => void)[] = []
  const ask = latestOnly(() => new Promise<void>((resolve) => answers.push(resolve)))
  ask()
  ask()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(answers).toHaveLength(1)
  answers[0]?.()
  await vi.advanceTimersByTimeAsync(0)
  expect(answers).toHaveLength(2)
  ask()
  ask.stop()
  answers[1]?.()
  await vi.advanceTimersByTimeAsync(0)
  expect(answers).toHaveLength(2)
})
