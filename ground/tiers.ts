// The memberships and what each allows. They limit how much somebody may host, never what they may play.
import type { Allowance, Tier, TierRecord } from '../protocol/index.ts'
import { shopAddress, shopName } from './hosts/hosts.ts'

export type Gate = { ok: true } | { ok: false; error: string }

/** Lowest first: a tier's place is its rank. */
export const TIERS: readonly TierRecord[] = [
  {
    key: 'guest',
    name: 'Guest',
    limits: { maxGames: 0, maxPlayers: null, maxGMs: 1, cloudMB: 0, featuredWeeks: 0 },
    shareContent: false,
    cloudBackups: false,
    blurb: 'Join any game you have the address for.',
  },
  {
    key: 'free',
    name: 'Free Member',
    limits: { maxGames: 3, maxPlayers: 4, maxGMs: 1, cloudMB: 0, featuredWeeks: 0 },
    shareContent: true,
    cloudBackups: false,
    blurb:
      'Host up to 3 saved games, 4 players and a GM each. Every free game system and all the free media, plus anything you pick up in the marketplace.',
  },
  {
    key: 'pro',
    name: 'Pro',
    limits: { maxGames: 7, maxPlayers: 8, maxGMs: 2, cloudMB: 500, featuredWeeks: 0 },
    shareContent: true,
    cloudBackups: false,
    blurb:
      'Everything in Free, with 7 saved games, 8 players and 2 GMs a table, and 500 MB of cloud storage.',
  },
  {
    key: 'elite',
    name: 'Elite',
    limits: { maxGames: 10, maxPlayers: 16, maxGMs: 3, cloudMB: 2048, featuredWeeks: 1 },
    shareContent: true,
    cloudBackups: false,
    blurb:
      'Everything in Pro, with 10 saved games, 16 players and 3 GMs a table, 2 GB of cloud storage, and a week with the community’s Book, Set or Module of the month.',
  },
  {
    key: 'mythic',
    name: 'Mythic',
    limits: { maxGames: 15, maxPlayers: 24, maxGMs: 4, cloudMB: 10240, featuredWeeks: 2 },
    shareContent: true,
    cloudBackups: false,
    blurb:
      'Everything in Elite, with 15 saved games, 24 players and 4 GMs a table, 10 GB of cloud storage, and two weeks with the Book, Set or Module of the month.',
  },
  {
    key: 'ultimate',
    name: 'Ultimate',
    limits: { maxGames: 25, maxPlayers: 32, maxGMs: 6, cloudMB: 25600, featuredWeeks: 4 },
    shareContent: true,
    cloudBackups: false,
    blurb:
      'Everything in Mythic, with 25 saved games, 32 players and 6 GMs a table, 25 GB of cloud storage, and four weeks with the Book, Set or Module of the month.',
  },
]

/** Every tier that comes from outside passes through here; what isn't one is a guest. */
export function tierKey(key: unknown): Tier {
  return TIERS.find((tier) => tier.key === key)?.key ?? 'guest'
}

export function tierRank(key: unknown): number {
  return TIERS.findIndex((tier) => tier.key === tierKey(key))
}

export function tierFor(key: unknown): TierRecord {
  const tier = TIERS[tierRank(key)]
  if (!tier) throw new Error('There is no tier for guests.')
  return tier
}

/** A new record at every call, so that nobody changes the table through it. */
export function allowanceFor(key: unknown): Allowance {
  const { key: tier, name, limits, shareContent, cloudBackups } = tierFor(key)
  return { key: tier, name, ...limits, shareContent, cloudBackups }
}

/** Whether somebody who hosts `running` games, saved ones included, may start one more. */
export function mayHostAnother(key: unknown, running: number): Gate {
  const { maxGames, name } = allowanceFor(key)
  if (maxGames === 0) {
    return no(
      'Sign in to host a new table. You can join a table someone else is hosting as a guest.',
    )
  }
  if (maxGames === null || running < maxGames) return { ok: true }
  const games = maxGames === 1 ? 'game' : 'games'
  return no(
    `${name} can keep ${maxGames} saved ${games}, and you have ${running}. Delete one you've finished with (open it, then Table settings), or upgrade at ${shopName()}.`,
  )
}

/** Whether one more player may sit down where `seated` players sit; `key` is the tier of the table's host. */
export function mayAdmitAnother(key: unknown, seated: number): Gate {
  const { maxPlayers, name } = allowanceFor(key)
  if (maxPlayers === null || seated < maxPlayers) return { ok: true }
  return no(
    `This table is full: ${name} allows ${maxPlayers} players. The GM can upgrade at ${shopName()}.`,
  )
}

/** Whether a table with `gms` GMs, its host included, may have one more. */
export function mayAddGM(key: unknown, gms: number): Gate {
  const { maxGMs, name } = allowanceFor(key)
  if (maxGMs === null || gms < maxGMs) return { ok: true }
  if (maxGMs === 1) {
    return no(
      `${name} runs a table with one GM. Co-GMs come with Pro and above, at ${shopAddress()}.`,
    )
  }
  return no(`${name} allows ${maxGMs} GMs at a table, and this one has ${gms}.`)
}

function no(error: string): Gate {
  return { ok: false, error }
}
