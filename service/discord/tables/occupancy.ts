// Who sits in which voice channel of the server. It lives in memory: Discord tells all of it on every new line.

/** By channel; in each, whoever came first stands first. Nobody is in two, and no channel is empty. */
export type Occupants = Map<string, Set<string>>

/** Answers where they were until now. Null is nowhere. */
export function seat(occupants: Occupants, user: string, channel: string | null): string | null {
  const before = whereIs(occupants, user)
  if (before === channel) return before
  if (before !== null) {
    const left = occupants.get(before)
    left?.delete(user)
    if (left?.size === 0) occupants.delete(before)
  }
  if (channel !== null) {
    const others = occupants.get(channel) ?? new Set()
    occupants.set(channel, others.add(user))
  }
  return before
}

export function whereIs(occupants: Occupants, user: string): string | null {
  for (const [channel, users] of occupants) if (users.has(user)) return channel
  return null
}
