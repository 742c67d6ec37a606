// Who may do what in a channel, in the form that Discord takes.
import { record, text } from '../../../ground/input/read.ts'
import type { Access } from '../layout/channels.ts'
import { bits } from '../layout/permissions.ts'

export interface Overwrite {
  /** Of a role or a member. */
  id: string
  type: typeof FOR_ROLE | typeof FOR_MEMBER
  /** Permission bits as decimal text. */
  allow: string
  deny: string
}

export const FOR_ROLE = 0
export const FOR_MEMBER = 1

/** A role that isn't there yet is left out; of several entries for one role the later one wins. */
export function overwritesFor(
  entries: readonly Access[],
  roleIds: Readonly<Record<string, string>>,
  everyoneId: string,
): Overwrite[] {
  const merged = new Map<string, { allow: bigint; deny: bigint }>()
  for (const { role, allow = [], deny = [] } of entries) {
    const id = role === 'everyone' ? everyoneId : roleIds[role]
    if (!id) continue
    const before = merged.get(id) ?? { allow: 0n, deny: 0n }
    const [allowed, denied] = [bits(...allow), bits(...deny)]
    merged.set(id, {
      allow: (before.allow | allowed) & ~denied,
      deny: (before.deny & ~allowed) | denied,
    })
  }
  return [...merged].map(([id, { allow, deny }]) => ({
    id,
    type: FOR_ROLE,
    allow: String(allow),
    deny: String(deny),
  }))
}

/**
 * Most categories are hidden from everyone, and the bot is somebody too: it could neither build in them nor repair
 * them. This gives it nothing that it doesn't have on the whole server.
 */
export function botAccess(botUserId: string | undefined): Overwrite[] {
  return botUserId ? [memberAccess(botUserId, BOT_ACCESS)] : []
}

const BOT_ACCESS = bits(
  'VIEW_CHANNEL',
  'SEND_MESSAGES',
  'READ_MESSAGE_HISTORY',
  'EMBED_LINKS',
  'MANAGE_CHANNELS',
  'MANAGE_MESSAGES',
  'CONNECT',
)

export const memberAccess = (id: string, allowed: bigint): Overwrite => ({
  id,
  type: FOR_MEMBER,
  allow: String(allowed),
  deny: '0',
})

/** Whether a channel already has them, in any order. */
export function sameOverwrites(held: unknown, wanted: readonly Overwrite[]): boolean {
  const sorted = (entries: readonly unknown[]) =>
    entries
      .map(record)
      .map(({ id, type, allow, deny }) => [id, type, allow, deny].map((each) => text(each)).join())
      .sort()
      .join(' ')
  return sorted(Array.isArray(held) ? held : []) === sorted(wanted)
}
