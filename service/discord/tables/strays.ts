// Tables that nobody noted: Discord had made the channel, and its answer never came, or the service ended before it
// could write it down. Such a channel says itself what it is and whose.
import { list, record, text } from '../../../ground/input/read.ts'
import { VOICE } from '../layout/channels.ts'
import { P } from '../layout/permissions.ts'
import { FOR_MEMBER } from '../setup/overwrites.ts'
import type { DiscordState, Table } from '../state.ts'

/** `mark` is what the bot gives itself at a table, and nowhere else. */
export function strayTables(
  channels: unknown,
  { channels: noted, tables, botUserId, roles }: DiscordState,
  mark: bigint,
): [channel: string, table: Table][] {
  const known = new Set([...Object.values(noted), ...Object.keys(tables)])
  return list(channels)
    .map(record)
    .flatMap(({ id, type, parent_id, permission_overwrites }) => {
      if (type !== VOICE || parent_id !== noted['cat:voice'] || known.has(text(id))) return []
      const entries = list(permission_overwrites).map(record)
      const people = entries.filter((entry) => entry.type === FOR_MEMBER)
      const ours = people.some((entry) => entry.id === botUserId && entry.allow === String(mark))
      const owner = text(people.find((entry) => entry.id !== botUserId)?.id)
      if (!ours || !owner) return []
      const members = entries.find((entry) => entry.id === roles?.member)
      const locked = (BigInt(text(members?.deny) || 0) & P.CONNECT) !== 0n
      return [[text(id), { owner, createdAt: new Date().toISOString(), locked }]]
    })
}
