import { useCallback, useEffect, useState } from 'react'
import type { Milliseconds } from '../../../protocol/index.ts'

const PAUSE: Milliseconds = 1000

type Seats = number | null

/**
 * The number of seats while somebody types it. It is sent after a pause or on leaving the box, or a table for 12
 * would first be one for 1.
 */
export function useSeats(current: Seats, send: (seats: Seats) => Promise<unknown>) {
  const [typed, setTyped] = useState<{ seats: Seats; sent: boolean } | null>(null)
  const commit = useCallback(async () => {
    if (!typed || typed.sent) return
    const sending = { ...typed, sent: true }
    setTyped(sending)
    if (typed.seats !== current) await send(typed.seats)
    setTyped((now) => (now === sending ? null : now))
  }, [typed, current, send])
  useEffect(() => {
    const pause = setTimeout(commit, PAUSE)
    return () => clearTimeout(pause)
  }, [commit])
  return {
    seats: typed ? typed.seats : current,
    type: (seats: Seats) => setTyped({ seats, sent: false }),
    leave: commit,
  }
}
