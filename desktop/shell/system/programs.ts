// Starts programs of the system's own.
import { type SpawnOptions, spawn } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import type { Milliseconds } from '../../../protocol/basics.ts'

/** A program that still runs by then has opened what it was given. */
export const PATIENCE_MS: Milliseconds = 3000

interface How extends SpawnOptions {
  patience?: Milliseconds
  /** Some end with another code than 0 although all went well. */
  anyCode?: boolean
}

/** It goes on without the app, unless it is to be waited for. Answers nothing, or why it failed. */
export function run(
  program: string,
  given: readonly string[],
  { patience = PATIENCE_MS, anyCode = false, ...options }: How = {},
): Promise<string> {
  return new Promise((resolve) => {
    const child = spawn(program, given, { detached: true, stdio: 'ignore', ...options })
    child.on('error', (fault) => resolve(fault.message))
    child.on('exit', (code) =>
      resolve(code && !anyCode ? `${program} ended with code ${code}.` : ''),
    )
    if (patience === Number.POSITIVE_INFINITY) return
    setTimeout(() => resolve(''), patience).unref()
    child.unref()
  })
}

export function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}
