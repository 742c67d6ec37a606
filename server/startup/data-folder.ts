import { accessSync, constants, mkdirSync } from 'node:fs'

/** A server that can't keep anything must not seem to: it stops before anybody sits down. */
export function requireWritable(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
  } catch {
    const message = `Games can't be saved in ${folder}: it can't be written. Allow it, or name another folder in QUORVELL_DATA.`
    console.error(`  ${message}`)
    process.send?.({ type: 'error', message })
    process.exit(1)
  }
}
