// What one address may ask of everybody's server. Behind one address there may be a household, a tunnel or a
// relay, so there is room for a full table that comes at once.
import { byAddress, perHour } from '../../ground/limits/by-address.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import type { TableSocket } from '../core.ts'
import { cameByCode } from './handshake.ts'

/** Sitting down for the first time, and setting a password: both may cost a hash. */
export const withinPace = byAddress(makeKeyLimiter(150, 2))

/** The relay brings everybody from this computer, so they count as one. */
function hourly(max: number): (socket: TableSocket) => boolean {
  const allowed = perHour(max)
  const fromAddress = byAddress(allowed)
  return (socket) => (cameByCode(socket) ? allowed('by code') : fromAddress(socket.request))
}

/** A new table stays in memory and on the disk. */
export const mayOpenTable = hourly(64)

/** Staff read each report, and whoever comes back over a new line would begin a new count. */
export const mayReport = hourly(20)
