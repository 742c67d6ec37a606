import { renameSync, rmSync } from 'node:fs'
import { run } from '../prepare.mjs'

/** What is to be packed. */
export interface Program {
  /** Holds the whole program but for its Node. */
  folder: string
  /** Of the installers. */
  number: string
  description: string
  /** For what is needed on the way. */
  work: string
}

/** The website offers whatever has its whole name, so a file gets it last. */
export function packed(file: string, command: (unfinished: string) => string[]): void {
  const unfinished = `${file}.part`
  rmSync(unfinished, { force: true })
  const [tool = '', ...given] = command(unfinished)
  run(`Packing ${file}`, tool, given)
  renameSync(unfinished, file)
}
