import type { Entry } from '../table/types.ts'

const CHAT_GROUP_MS = 120_000

/** Whether a chat line goes on under the head of the line before it. */
export function continuesChat(entry: Entry, before: Entry | undefined): boolean {
  return (
    entry.type === 'chat' &&
    before?.type === 'chat' &&
    entry.fromId !== '' &&
    entry.fromId === before.fromId &&
    entry.at - before.at < CHAT_GROUP_MS
  )
}
