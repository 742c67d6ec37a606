// What a relayed player may send. It only keeps obvious junk away from a host's computer, whose game server judges
// every event again.

/** An entry that ends in ":" lets through every event that begins with it. */
export const PLAYER_EVENT_PREFIXES: readonly string[] = [
  'join',
  'leave',
  'chat',
  'roll',
  'report',
  'seat:color',
  'shop:set',
  'shop:buy',
  'xp:award',
  'xp:encounter',
  'chat:',
  'games:',
  'map:',
  'encounter:',
  'character:',
  'room:',
  'gm:',
  'party:',
  'builder:',
]

export function playerMaySend(name: unknown): boolean {
  return (
    typeof name === 'string' &&
    PLAYER_EVENT_PREFIXES.some((entry) =>
      entry.endsWith(':') ? name.startsWith(entry) : name === entry,
    )
  )
}
