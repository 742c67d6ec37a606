// Discord's permission bits, and who holds which everywhere on the server. Nobody is ever an administrator, the bot
// included: whoever hands a permission out must have it, and a token can leak.

/** Bit 51 is beyond a number's 32: a set is a BigInt, and travels as its decimal text. */
export const P = {
  CREATE_INSTANT_INVITE: 1n << 0n,
  KICK_MEMBERS: 1n << 1n,
  BAN_MEMBERS: 1n << 2n,
  ADMINISTRATOR: 1n << 3n,
  MANAGE_CHANNELS: 1n << 4n,
  MANAGE_GUILD: 1n << 5n,
  ADD_REACTIONS: 1n << 6n,
  VIEW_AUDIT_LOG: 1n << 7n,
  PRIORITY_SPEAKER: 1n << 8n,
  STREAM: 1n << 9n,
  VIEW_CHANNEL: 1n << 10n,
  SEND_MESSAGES: 1n << 11n,
  MANAGE_MESSAGES: 1n << 13n,
  EMBED_LINKS: 1n << 14n,
  ATTACH_FILES: 1n << 15n,
  READ_MESSAGE_HISTORY: 1n << 16n,
  MENTION_EVERYONE: 1n << 17n,
  USE_EXTERNAL_EMOJIS: 1n << 18n,
  CONNECT: 1n << 20n,
  SPEAK: 1n << 21n,
  MUTE_MEMBERS: 1n << 22n,
  DEAFEN_MEMBERS: 1n << 23n,
  MOVE_MEMBERS: 1n << 24n,
  USE_VAD: 1n << 25n,
  CHANGE_NICKNAME: 1n << 26n,
  MANAGE_NICKNAMES: 1n << 27n,
  MANAGE_ROLES: 1n << 28n,
  MANAGE_WEBHOOKS: 1n << 29n,
  MANAGE_GUILD_EXPRESSIONS: 1n << 30n,
  USE_APPLICATION_COMMANDS: 1n << 31n,
  REQUEST_TO_SPEAK: 1n << 32n,
  MANAGE_EVENTS: 1n << 33n,
  MANAGE_THREADS: 1n << 34n,
  CREATE_PUBLIC_THREADS: 1n << 35n,
  SEND_MESSAGES_IN_THREADS: 1n << 38n,
  USE_EMBEDDED_ACTIVITIES: 1n << 39n,
  MODERATE_MEMBERS: 1n << 40n,
  PIN_MESSAGES: 1n << 51n,
} as const

export type PermissionName = keyof typeof P

export function bits(...names: readonly PermissionName[]): bigint {
  return names.reduce((mask, name) => mask | P[name], 0n)
}

/** What a member may do wherever they can see. Nobody can ping the whole server. */
export const EVERYONE = bits(
  'CREATE_INSTANT_INVITE',
  'VIEW_CHANNEL',
  'SEND_MESSAGES',
  'READ_MESSAGE_HISTORY',
  'EMBED_LINKS',
  'ATTACH_FILES',
  'ADD_REACTIONS',
  'USE_EXTERNAL_EMOJIS',
  'CONNECT',
  'SPEAK',
  'USE_VAD',
  'STREAM',
  'CHANGE_NICKNAME',
  'USE_APPLICATION_COMMANDS',
  'CREATE_PUBLIC_THREADS',
  'SEND_MESSAGES_IN_THREADS',
  'REQUEST_TO_SPEAK',
  'USE_EMBEDDED_ACTIVITIES',
)

/** Tidies up, times out and removes, but doesn't ban. */
export const MODERATOR =
  EVERYONE |
  bits(
    'MANAGE_MESSAGES',
    'PIN_MESSAGES',
    'MANAGE_THREADS',
    'MODERATE_MEMBERS',
    'KICK_MEMBERS',
    'MUTE_MEMBERS',
    'MOVE_MEMBERS',
    'VIEW_AUDIT_LOG',
  )

/** Runs the community, but neither builds channels nor changes the server. A webhook could post as anybody. */
export const ADMIN =
  MODERATOR |
  bits(
    'BAN_MEMBERS',
    'MANAGE_NICKNAMES',
    'MANAGE_ROLES',
    'MANAGE_EVENTS',
    'MENTION_EVERYONE',
    'PRIORITY_SPEAKER',
    'DEAFEN_MEMBERS',
  )

/** All that the bot hands to a role, and what it builds the server with. */
export const BOT_PERMISSIONS = ADMIN | bits('MANAGE_CHANNELS', 'MANAGE_GUILD')
