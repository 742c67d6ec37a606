import type { DiscordInfo } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'

/** What the forum asks of the community's Discord server. */
export interface DiscordDoor {
  publicInfo(account: Account | null): DiscordInfo
  /** Posts a thread of the team's there too. False where there is no place for it. */
  announce(thread: { id: string; title: string; body: string; author: string }): Promise<boolean>
}
