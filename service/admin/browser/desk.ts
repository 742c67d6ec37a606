import type { DeskSummary, Permission } from '../../../protocol/admin.ts'

/** What the parts of the page are drawn from, and how they ask to be drawn anew. */
export interface Desk {
  /** As the server last told it. */
  summary: DeskSummary
  /** Draws everything from a fresh summary. */
  refresh(): Promise<void>
}

/** Whether whoever sits here was given a permission. The server asks again. */
export const may = ({ summary }: Pick<Desk, 'summary'>, key: Permission): boolean =>
  summary.me.permissions.includes(key)
