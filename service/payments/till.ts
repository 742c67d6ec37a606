import type { AccountStore } from '../accounts/account.ts'
import type { Audit } from '../accounts/staff/audit-log.ts'
import type { Shop } from '../shop/store.ts'
import type { PaddleSettings } from './paddle/settings.ts'

/** What the payments work with. The server builds it once, when it starts. */
export interface Till {
  accounts: AccountStore
  shop: Shop
  audit: Pick<Audit, 'write'>
  /** Null while the processor isn't set up. */
  settings: PaddleSettings | null
}
