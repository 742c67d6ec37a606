import { hasMailedLink } from '../account/mailed-links.ts'
import { type Address, gameIdFromUrl } from '../gate/game-url.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import type { Profile } from '../table/profile.ts'

/** The start, a game, or a relayed game; other addresses are for other things. */
const GAME_PAGE = /^\/(?:(?:game|g)\/[^/]+\/?)?$/

/**
 * The profile to sit down with at once, or null to show the gate. The address wins over what was stored: it may
 * ask for another game than the last one, and then the player chooses.
 */
export function autoJoinProfile(profile: Profile, address: Address): Profile | null {
  const { pathname, search } = address
  const query = new URLSearchParams(search)
  const gate =
    ['host', 'edit-system', 'profile', 'from'].some((name) => query.has(name)) ||
    hasMailedLink(search)
  if (!profile.name || gate || !GAME_PAGE.test(pathname)) return null
  const asked = gameIdFromUrl(address)
  // The desktop app opens its own game's window this way.
  if (query.has('game') && asked) return { ...profile, room: asked }
  if (!profile.autoJoin || relayCodeFromPath(pathname) !== profile.relayCode) return null
  return asked === null || asked === profile.room.toLowerCase() ? profile : null
}
