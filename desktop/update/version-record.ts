// What is known of the versions that came as updates: which one to run, and which ones failed. Everything here lies
// beside them, out of the installed program's folder.
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { env } from 'node:process'
import { inAMoment } from '../../ground/files/held.ts'
import { replaceFile } from '../../ground/files/replace-file.ts'
import { number, record } from '../../ground/input/read.ts'
import { allFitting, fitting, isText } from '../../ground/input/shape.ts'
import { appDataFolder } from '../app-data.ts'

export interface VersionRecord {
  /** The downloaded version to run; null for the installed copy. */
  current: string | null
  /** The one that is being started right now. Left behind, it says that this start took the app down. */
  trying: string | null
  /** Never run again, unless somebody downloads them anew. */
  bad: string[]
  /** The process that is starting it. */
  triedBy?: number
}

/** How others read and write the record. */
export interface Versions {
  readState: () => VersionRecord
  writeState: (state: VersionRecord) => void
}

export function home(): string {
  return env.QUORVELL_HOME || join(appDataFolder(), 'Quorvell')
}

/** One folder for each downloaded version, by its name. */
export function versionsDir(): string {
  return join(home(), 'versions')
}

export function stateFile(): string {
  return join(home(), 'versions.json')
}

/** A record that can't be read is an empty one. */
export function readState(): VersionRecord {
  let stored: unknown
  try {
    stored = JSON.parse(inAMoment(() => readFileSync(stateFile(), 'utf8')))
  } catch {
    stored = null
  }
  const { current, trying, bad, triedBy } = record(stored)
  const process = number(triedBy)
  return {
    current: fitting(current, isText),
    trying: fitting(trying, isText),
    bad: allFitting(bad, isText),
    ...(process !== null && { triedBy: process }),
  }
}

export function writeState({ current, trying, bad, triedBy }: VersionRecord): void {
  const state = { current, trying, bad, ...(trying !== null && { triedBy }) }
  mkdirSync(home(), { recursive: true })
  replaceFile(stateFile(), JSON.stringify(state, null, 1))
}

/** It is never run again by itself, and the next start is the installed copy's. */
export function giveUpOn(version: string): void {
  try {
    writeState({ current: null, trying: null, bad: withVersion(readState().bad, version) })
  } catch {
    // The next start finds the same fault.
  }
}

export const withVersion = (bad: string[], version: string) => [
  ...bad.filter((other) => other !== version),
  version,
]
