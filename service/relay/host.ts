// One game that is open through this service, as the service knows it: the line to the computer that hosts it, and
// who came with its code.
import type { Milliseconds } from '../../protocol/basics.ts'
import type { Line } from './line.ts'
import type { Memory, Place } from './memory.ts'
import type { Pace } from './pace.ts'
import type { Player } from './player.ts'

export interface Host extends Line {
  readonly code: string
  readonly accountId: string
  /** For the log. */
  readonly name: string
  readonly maxPlayers: number
  /** By the id of their connection. */
  readonly players: Map<number, Player>
  /** Those that pass through here, by their path. */
  readonly files: Map<string, PassingFile>
  /** What it was asked for and hasn't answered, by key. */
  readonly asked: Map<number, Question>
  /** Null for a host that can only send its files whole. */
  readonly pace: Pace | null
  readonly memory: Memory
}

/** `body` is null when it can't be read. */
export interface Asset {
  type: string
  body: Buffer | null
}

export type Reader = (asset: Asset | null) => void

/** A file on its way from the host to the pages that want it. */
export interface PassingFile {
  readonly path: string
  /** Pages that wait for it, or haven't taken it in yet. */
  readonly readers: Set<Reader>
  /** Until it is forgotten, for want of readers. */
  quiet?: NodeJS.Timeout
  /** Its room in memory, once its length is known. */
  place?: Place
  /** What came of it so far; as long as the whole file. */
  body?: Buffer
  /** In bytes. */
  asked: number
  came: number
  /** Once it is whole. */
  asset?: Asset
}

/** One piece, or a whole file, that a host was asked for. */
export interface Question {
  readonly file: PassingFile
  readonly from: number
  readonly at: Milliseconds
  /** How many were under way with it. */
  readonly ofSoMany: number
  readonly late: NodeJS.Timeout
}
