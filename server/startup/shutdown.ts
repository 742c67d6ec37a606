import { steadyNow } from '../../ground/clock.ts'
import { AGAIN_MS, HELD_MS } from '../../ground/files/held.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Core } from '../../play/core.ts'
import { isAnyHeld } from '../../play/store/store.ts'
import type { HostControl } from './host-control.ts'

/** When the connections won't close by themselves. */
const PATIENCE_MS = 1500

/** What a stop ends with when a table is lost with it. */
const UNSAVED_CODE = 1

export type Shutdown = (code?: number) => void

/**
 * Everything that must be on disk is written before anything closes, and synchronously: the process may be
 * killed at any moment after. A second call repeats only what does no harm twice.
 */
export function makeShutdown({
  core,
  control,
  stopWatching,
  stores,
  discord,
}: {
  core: Pick<Core, 'accounts' | 'flushAll' | 'io' | 'presence' | 'restart'>
  control: HostControl
  stopWatching: () => void
  /** What else keeps changes for its next write. */
  stores: readonly { flush(): void }[]
  discord: { stop(): void }
}): Shutdown {
  let stopping = false
  return (code = 0) => {
    core.presence.stopAll()
    core.restart.stop()
    discord.stop()
    stopWatching()
    control.forgetControlFile()
    if (stopping) return
    stopping = true
    core.flushAll()
    for (const store of [core.accounts, ...stores]) flush(store)
    const end = steadyNow() + HELD_MS
    let again: NodeJS.Timeout | undefined
    const leave = () => {
      clearTimeout(again)
      // An upload that was under way has been answered by now, so it must be kept.
      const unsaved = core.flushAll()
      if (isAnyHeld() && steadyNow() < end) {
        again = setTimeout(leave, AGAIN_MS)
        return
      }
      for (const id of unsaved) console.error(`  Stopped without saving table "${id}".`)
      // A restart must stay one: whoever started this server waits for its code.
      process.exit(unsaved.length > 0 && code === 0 ? UNSAVED_CODE : code)
    }
    // Closes the HTTP server too. The pages aren't sent away: they lose the line, and come back by themselves.
    core.io.close(leave)
    setTimeout(leave, PATIENCE_MS).unref()
  }
}

/** One that can't be written keeps no other from being written. */
function flush(store: { flush?(): void }): void {
  try {
    store.flush?.()
  } catch (fault) {
    console.error(`  The last changes couldn't be saved: ${reasonOf(fault)}`)
  }
}
