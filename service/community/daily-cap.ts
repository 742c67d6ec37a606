import type { IsoTime, Milliseconds, ServiceRefusal, Tier } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import type { Community } from './store.ts'
import { isStaff } from './views.ts'

const DAY: Milliseconds = 24 * 3_600_000
const PAID: ReadonlySet<Tier> = new Set<Tier>(['pro', 'elite', 'mythic', 'ultimate'])

interface StartedThreads {
  /** Staff and paying members start as many threads as they like. */
  unlimited: boolean
  startedToday: number
  /** When the oldest of them stops counting. */
  nextThreadAt: IsoTime | null
}

/** It is counted from the threads themselves, so that a restart neither forgives nor forgets. */
export function startedThreads(account: Account, community: Community): StartedThreads {
  return {
    unlimited: isStaff(account) || PAID.has(account.tier),
    startedToday: community.threadsSince(account.id, DAY),
    nextThreadAt: community.nextThreadAt(account.id, DAY),
  }
}

export function refusalToStart(account: Account, community: Community): ServiceRefusal | null {
  const { unlimited, startedToday, nextThreadAt } = startedThreads(account, community)
  if (unlimited || startedToday === 0) return null
  return {
    status: 429,
    error:
      'Free Members can start one thread a day. Replying is unlimited. Pro and up start as many as they like.',
    nextAt: nextThreadAt,
    upgrade: true,
  }
}
