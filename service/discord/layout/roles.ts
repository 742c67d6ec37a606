// The server's roles, and who wears which: a membership shows as a role, and so does what somebody is on the team. The
// website decides both.
import type { Tier } from '../../../protocol/index.ts'
import type { Standing } from '../../accounts/staff/permissions.ts'
import { ADMIN, MODERATOR } from './permissions.ts'

export interface Role {
  key: RoleKey
  name: string
  /** 24 bits of red, green and blue; 0 is none. */
  color: number
  /** Whether its members stand apart in the list. */
  hoist: boolean
  mentionable?: boolean
  permissions: bigint
  /** Whose members wear it. */
  tier?: Tier
}

/** The roles that people on the team wear. */
export const TEAM_KEYS = ['owner', 'admin', 'moderator', 'staff', 'support'] as const
/** They see the staff's channels. */
export const STAFF = TEAM_KEYS
export const PAID = ['pro', 'elite', 'mythic', 'ultimate'] as const

export type RoleKey = (typeof TEAM_KEYS)[number] | (typeof PAID)[number] | 'free' | 'member'

const team = (name: string, color: number, permissions = 0n, hoist = true) =>
  ({ name, color, hoist, mentionable: true, permissions }) as const
const membership = (name: string, color: number, hoist = true) =>
  ({ name, color, hoist, permissions: 0n }) as const

/** From the top of the server to its bottom. The owner can do everything without a role. */
export const ROLES: readonly Role[] = [
  { key: 'owner', name: '👑 Owner', color: 0xf0cc5c, hoist: true, permissions: 0n },
  { key: 'admin', ...team('🛡\uFE0F Admin', 0xe2635d, ADMIN) },
  { key: 'moderator', ...team('⚔\uFE0F Moderator', 0x55c07e, MODERATOR) },
  { key: 'staff', ...team('⭐ Staff', 0xf0cc5c, 0n, false) },
  { key: 'support', ...team('🎧 Support', 0x5865f2) },
  { key: 'ultimate', ...membership('🌟 Ultimate', 0xd4a932), tier: 'ultimate' },
  { key: 'mythic', ...membership('🔥 Mythic', 0xff9f7a), tier: 'mythic' },
  { key: 'elite', ...membership('💜 Elite', 0xc79bff), tier: 'elite' },
  { key: 'pro', ...membership('💎 Pro', 0x7fb8ff), tier: 'pro' },
  { key: 'free', ...membership('🎲 Free Member', 0xc9c2da, false), tier: 'free' },
  // Given by the button under the rules: it opens everything else.
  { key: 'member', ...membership('✅ Member', 0, false) },
]

/** A guest has none. */
export const TIER_ROLE: Readonly<Partial<Record<Tier, RoleKey>>> = Object.fromEntries(
  ROLES.flatMap(({ key, tier }) => (tier ? [[tier, key]] : [])),
)

export const TEAM_ROLES: Readonly<Record<Standing, readonly RoleKey[]>> = {
  owner: ['owner'],
  admin: ['admin'],
  moderator: ['moderator', 'staff'],
  support: ['support'],
  billing: ['support'],
  team: [],
}
