// What the files of one account's games may take of this service's memory while they pass through it: on their way
// from the host, and until every page has taken them in. What doesn't fit waits.
import { MAX_ASSET_BYTES } from '../../protocol/relay/asset-frames.ts'

/** In bytes. An account may open any number of games. */
export const MOST_PASSING = 8 * MAX_ASSET_BYTES

export interface Place {
  readonly account: string
  bytes: number
  /** While there is no room for it. */
  waits: boolean
}

export type Memory = ReturnType<typeof makeMemory>

export function makeMemory() {
  /** In the order in which they were asked for, and what happens once each has room. */
  const places = new Map<Place, () => void>()

  function taken(account: string): number {
    let bytes = 0
    for (const [place] of places)
      if (place.account === account && !place.waits) bytes += place.bytes
    return bytes
  }

  function letIn(account: string): void {
    for (const [place, enter] of places) {
      if (place.account !== account || !place.waits) continue
      if (taken(account) + place.bytes > MOST_PASSING) return
      place.waits = false
      enter()
    }
  }

  return {
    taken,
    /** Calls `enter` once there is room. */
    take(account: string, bytes: number, enter: () => void): Place {
      const place = { account, bytes, waits: true }
      places.set(place, enter)
      letIn(account)
      return place
    },
    shrink(place: Place, bytes: number): void {
      place.bytes = bytes
      letIn(place.account)
    },
    leave(place: Place): void {
      places.delete(place)
      letIn(place.account)
    },
  }
}
