// What one address may ask of everybody's server. Behind one address there may be a household, a tunnel or a
// relay, so there is room for a full table that comes at once and comes back at once.
import { byAddress, perHour } from '../../ground/limits/by-address.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'

/** Joining, and setting a password: both may cost a hash. */
export const withinPace = byAddress(makeKeyLimiter(150, 2))

/** A new table stays in memory and on the disk. */
export const mayOpenTable = byAddress(perHour(64))
