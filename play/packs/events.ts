import type { Pack } from '../../engine/types.ts'
import { wholeNumber } from '../../ground/input/read.ts'
import { makeRateLimiter } from '../../ground/limits/rate-limiter.ts'
import { refuse } from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'

/** Characters. Each may take three bytes, and a relay carries no answer of more than 256 KiB. */
const RULES_AT_ONCE = 60_000

/** Hands out the rules of a table's game, piece by piece, to pages that get them from nowhere else. */
export function registerRulesEvent(
  connection: Connection,
  core: Pick<Core, 'packFor' | 'packText'>,
): void {
  /** Enough for the largest game that the editor saves. */
  const allowed = makeRateLimiter(100, 5)
  let begun: Pack | null = null

  connection.on('games:rules', { who: 'seated' }, (payload, { room }) => {
    if (!allowed()) return refuse(SLOW_LITTLE)
    const pack = core.packFor(room.systemId)
    if (!pack) return refuse('This table has no rules yet.')
    const rules = core.packText(pack)
    // Whoever saves them meanwhile makes another pack of them, and its pieces don't fit the first ones.
    const from = pack === begun ? wholeNumber(payload.from, 0, rules.length, 0) : 0
    begun = pack
    return { text: rules.slice(from, from + RULES_AT_ONCE), from, of: rules.length }
  })
}
