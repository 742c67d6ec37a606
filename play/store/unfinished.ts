import { readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'

/** Asked at start-up, when this process has written nothing: a file under its own number is an earlier one's. */
function isWriting(writer: number): boolean {
  if (writer === process.pid) return false
  try {
    // Sends nothing; it only asks.
    process.kill(writer, 0)
    return true
  } catch {
    return false
  }
}

/** Clears away what a killed server was writing. The table itself lies beside it, whole. */
export function removeUnfinished(tablesDir: string): void {
  try {
    for (const file of readdirSync(tablesDir)) {
      const writer = /\.json\.(\d+)\.tmp$/.exec(file)?.[1]
      if (writer && !isWriting(Number(writer))) rmSync(join(tablesDir, file), { force: true })
    }
  } catch {
    // No table was ever saved here, or the rest stays a little longer.
  }
}
