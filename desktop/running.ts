// Which copy of the app runs in this process. Boot writes it down before it loads that copy. The two may be of
// different versions, so the record hangs on the process, and whoever reads it treats it as foreign.
import { isText, oneOf, orNull, shape } from '../ground/input/shape.ts'

export interface RunningCopy {
  /** What the installer put on disk, or a version that came as an update. */
  kind: 'shipped' | 'downloaded'
  /** The folder that holds its package.json and everything else of it. */
  dir: string
  version: string
  /** Why the installed copy runs in place of a downloaded one. */
  why: string | null
}

export interface Running extends RunningCopy {
  /** The copy that boot belongs to. Only an installer moves its version. */
  installed: InstalledCopy
}

export interface InstalledCopy {
  dir: string
  version: string
  /** Where boot itself lies, and the keys that it trusts. */
  desktop: string
}

const NAME = 'QUORVELL_RUNNING'

const isRunning = shape<Running>({
  kind: oneOf('shipped', 'downloaded'),
  dir: isText,
  version: isText,
  why: orNull(isText),
  installed: shape<InstalledCopy>({ dir: isText, version: isText, desktop: isText }),
})

export function recordRunning(running: Running): void {
  Reflect.set(globalThis, NAME, running)
}

/** Null when no boot started this process, as in a test. */
export function runningCopy(): Running | null {
  const held: unknown = Reflect.get(globalThis, NAME)
  return isRunning(held) ? held : null
}
