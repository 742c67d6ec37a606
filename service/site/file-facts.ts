import { statSync } from 'node:fs'

/**
 * What is worked out of a file, once for each state of it. A file that was replaced is read anew at once, also when it
 * kept its size and its date: the time at which a file's entry was changed can't be set back.
 */
export function fileFacts<Fact>(workOut: (path: string) => Fact): (path: string) => Fact {
  const known = new Map<string, { state: string; fact: Fact }>()
  return (path) => {
    const { size, mtimeMs, ctimeMs, ino } = statSync(path)
    const state = [size, mtimeMs, ctimeMs, ino].join(' ')
    const before = known.get(path)
    if (before?.state === state) return before.fact
    const fact = workOut(path)
    known.set(path, { state, fact })
    // What failed is tried again.
    if (fact instanceof Promise) fact.catch(() => known.delete(path))
    return fact
  }
}
