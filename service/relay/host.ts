// One game that is open through this service, as the service knows it: the line to the computer that hosts it, and
// who came with its code.
import type { Line } from './line.ts'
import type { Player } from './player.ts'

export interface Host extends Line {
  readonly code: string
  readonly accountId: string
  /** For the log. */
  readonly name: string
  readonly maxPlayers: number
  /** By the id of their connection. */
  readonly players: Map<number, Player>
  /** By the key of what was asked for. */
  readonly assetWaiters: Map<number, AssetWaiter>
}

/** `body` is null when it can't be read. */
export interface Asset {
  type: string
  body: Buffer | null
}

export interface AssetWaiter {
  path: string
  /** Everybody who wants the same file. */
  readers: Set<(asset: Asset | null) => void>
}
