// Retries for a file that another program holds. On Windows, a virus scanner or a backup does that for some seconds,
// and until it lets go, nobody can replace or remove the file, or rename a folder that it lies in.
import { setTimeout as wait } from 'node:timers/promises'
import type { Milliseconds } from '../../protocol/index.ts'
import { steadyNow } from '../clock.ts'
import { record, text } from '../input/read.ts'

const HELD = ['EBUSY', 'EPERM', 'EACCES']

/** Whoever still holds it then won't let go. */
export const HELD_MS: Milliseconds = 10_000
export const AGAIN_MS: Milliseconds = 250

export const isHeld = (fault: unknown): boolean => HELD.includes(text(record(fault).code))

const MOMENT_MS: Milliseconds = 500
const SOON_MS: Milliseconds = 50

/** For steps that can't be parted: the whole process waits, but no longer than anybody notices. */
export function inAMoment<Done>(act: () => Done): Done {
  for (const end = steadyNow() + MOMENT_MS; ; ) {
    try {
      return act()
    } catch (fault) {
      if (!isHeld(fault) || steadyNow() > end) throw fault
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, SOON_MS)
  }
}

/** Tries until it is let go, and keeps nobody else waiting. */
export async function whenFree<Done>(act: () => Done): Promise<Done> {
  for (const end = steadyNow() + HELD_MS; ; await wait(AGAIN_MS)) {
    try {
      return act()
    } catch (fault) {
      if (!isHeld(fault) || steadyNow() > end) throw fault
    }
  }
}
