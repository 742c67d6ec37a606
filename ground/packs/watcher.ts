import { type FSWatcher, watch } from 'node:fs'
import { basename } from 'node:path'
import { reasonOf } from '../input/reason.ts'

/** One save is several events: editors write beside the file and rename. */
export const QUIET_MS = 300

export interface Watch {
  stop(): void
}

/** Whether a changed file matters to a reload. */
export function relevant(name: string): boolean {
  return /\.(?:system|bestiary)\.json$/i.test(name)
}

/** Debounced: calls back once a folder has been quiet for a moment, with the pack files that changed. */
export function watchPacks(
  folder: string,
  onChange: (files: string[]) => void,
  { quietMs = QUIET_MS } = {},
): Watch {
  const touched = new Set<string>()
  let timer: NodeJS.Timeout | undefined

  function settled(): void {
    const files = [...touched]
    touched.clear()
    try {
      onChange(files)
    } catch (fault) {
      console.error(`  Rulesets: reloading failed — ${reasonOf(fault)}`)
    }
  }

  let watcher: FSWatcher
  try {
    watcher = watch(folder, { persistent: false }, (_event, file) => {
      if (file !== null && !relevant(file)) return
      if (file !== null) touched.add(basename(file))
      clearTimeout(timer)
      timer = setTimeout(settled, quietMs)
      timer.unref()
    })
  } catch (fault) {
    console.error(
      `  Rulesets: can't watch ${folder} (${reasonOf(fault)}). Saves will need a restart to show up.`,
    )
    return { stop() {} }
  }
  watcher.on('error', (fault) => {
    console.error(`  Rulesets: stopped watching ${folder} — ${reasonOf(fault)}`)
  })
  return {
    stop() {
      clearTimeout(timer)
      watcher.close()
    },
  }
}
