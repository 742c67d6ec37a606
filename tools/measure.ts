// Shared by every `*.bench.ts`: times a piece of work and prints one line for it.
import { performance } from 'node:perf_hooks'

/** A fixed piece of arithmetic, so that figures from two machines can be compared. */
function baselineWork(): number {
  let sum = 0
  for (let i = 1; i < 2_000_000; i++) sum += Math.sqrt(i) / (i % 7 || 1)
  return sum
}

/** The middle of the times, in milliseconds, that `work` takes after a few runs to warm up. */
export function medianTime(work: () => unknown, { runs = 30, warmUp = 5 } = {}): number {
  for (let i = 0; i < warmUp; i++) work()
  const times: number[] = []
  for (let i = 0; i < runs; i++) {
    const start = performance.now()
    work()
    times.push(performance.now() - start)
  }
  times.sort((a, b) => a - b)
  return times[Math.floor(times.length / 2)] ?? 0
}

/** Prints a figure beside the most it should be; over it, the run of the benchmarks ends with an error. */
function reportIn(unit: string, what: string, figure: string, limit?: number): void {
  const over = limit !== undefined && Number(figure) > limit
  const goal =
    limit === undefined ? '' : `   (goal: under ${limit} ${unit}${over ? ', MISSED' : ''})`
  console.log(`  ${what.padEnd(64)} ${figure.padStart(10)} ${unit}${goal}`)
  if (over) process.exitCode = 1
}

export function report(what: string, milliseconds: number, limit?: number): void {
  reportIn('ms', what, milliseconds.toFixed(3), limit)
}

export function reportMemory(what: string, megabytes: number, limit?: number): void {
  reportIn('MB', what, megabytes.toFixed(0), limit)
}

export function reportShare(what: string, percent: number, limit?: number): void {
  reportIn('%', what, percent.toFixed(2), limit)
}

export function reportBaseline(): void {
  report('this machine: two million square roots', medianTime(baselineWork))
}
