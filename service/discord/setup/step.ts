// What every step of a setup knows, and where it leaves its findings.
import type { MessageLinks } from '../layout/messages.ts'
import type { Rest } from '../rest.ts'
import type { DiscordState } from '../state.ts'

export interface SetupOptions extends MessageLinks {
  /** The roles that the bot wears; empty when nobody could say. */
  botRoleIds: readonly string[]
  botUserId?: string
  /** Is handed the record that the run fills in as it goes, so that a run that fails is not for nothing. */
  onState?(state: Working): void
}

/** A state in which the roles are being noted. */
export type Working = DiscordState & { roles: Record<string, string> }

/** One run, as each of its steps knows it. */
export interface Run {
  rest: Rest
  guildId: string
  state: Working
  options: SetupOptions
  /** Whether the server has Discord's Community feature; there are no forums without it. */
  community: boolean
  /** Sentences that say what was changed. */
  done: string[]
  /** What was left undone, and what a person should press. */
  warnings: string[]
}

/** Of every change but the messages, in the server's audit log. */
export const WHY = { reason: 'Quorvell setup' }
