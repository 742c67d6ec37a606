// What one address may ask of everybody's server. Behind one address there may be a household, a tunnel or a
// relay, so there is room for a full table that comes at once.
import { byAddress, perHour } from '../../ground/limits/by-address.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import type { TableSocket } from '../core.ts'
import { cameByCode } from './handshake.ts'

/** Sitting down for the first time, and setting a password: both may cost a hash. */
export const withinPace = byAddress(makeKeyLimiter(150, 2))

const openings = perHour(64)
const openedFrom = byAddress(openings)

/** A new table stays in memory and on the disk. The relay brings everybody from this computer, so they count as one. */
export function mayOpenTable(socket: TableSocket): boolean {
  return cameByCode(socket) ? openings('by code') : openedFrom(socket.request)
}
