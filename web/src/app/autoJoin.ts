import type { Profile } from '../stored/profile.ts'
import { relayCodeFromPath } from '../table/relay.ts'
import { gameIdFromUrl } from './gameUrl.ts'

interface Address {
  pathname: string
  search: string
}

/**
 * The profile to sit down with at once, or null to show the gate. The address wins over what was stored: it may
 * ask for another game than the last one, and then the player chooses.
 */
export function autoJoinProfile(profile: Profile, address: Address): Profile | null {
  if (!profile.name) return null
  const query = new URLSearchParams(address.search)
  if (query.has('host')) return null
  const asked = gameIdFromUrl({ ...window.location, ...address })
  // The desktop app opens its own game's window this way.
  if (query.has('game') && asked) return { ...profile, room: asked }
  if (!profile.autoJoin || relayCodeFromPath(address.pathname) !== profile.relayCode) return null
  return asked === null || asked === profile.room.toLowerCase() ? profile : null
}
