// Every account of the service. They all lie in memory, where other rooms read them; one that changed is on the
// disk before anybody hears of it.
import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { reasonOf } from '../../ground/input/reason.ts'
import { WrongContent } from '../../ground/secrets/sealed-file.ts'
import { SealedRecords } from '../../ground/secrets/sealed-records.ts'
import { looksEncrypted, type Secrets } from '../../ground/secrets/secrets.ts'
import type { Account, AccountChanges, AccountStore, NewAccount } from './account.ts'
import { PlainError, readAccounts } from './stored-account.ts'

type OnUpdate = Parameters<AccountStore['onUpdate']>[0]
type OnRemove = Parameters<AccountStore['onRemove']>[0]

/** Forgets everybody when the process ends. */
export class MemoryAccountStore implements AccountStore {
  protected readonly accounts = new Map<string, Account>()
  private readonly updateListeners: OnUpdate[] = []
  private readonly removalListeners: OnRemove[] = []

  get byId(): ReadonlyMap<string, Account> {
    return this.accounts
  }

  peek(id: string): Account | null {
    return this.accounts.get(id) ?? null
  }

  findByUsernameKey(key: string): Account | null {
    return this.find((account) => account.usernameKey === key)
  }

  findByEmail(email: string): Account | null {
    return this.find((account) => account.email === email)
  }

  all(): Account[] {
    return [...this.accounts.values()]
  }

  async create(wanted: NewAccount): Promise<Account> {
    const { username, usernameKey, email, passwordHash, termsVersion, marketingOptIn } = wanted
    // In one step with the new record, so that of two who want one name only one gets it.
    if (this.findByUsernameKey(usernameKey) || this.findByEmail(email)) throw new Error('taken')
    const now = new Date().toISOString()
    const account: Account = {
      id: randomUUID(),
      username,
      usernameKey,
      email,
      passwordHash,
      terms: { version: termsVersion, acceptedAt: now },
      marketingOptIn,
      marketingUpdatedAt: now,
      tier: 'free',
      admin: this.accounts.size === 0,
      permissions: [],
      emailVerified: false,
      emailToken: null,
      emailTokenExpires: null,
      createdAt: now,
      updatedAt: now,
    }
    this.accounts.set(account.id, account)
    try {
      await this.saved(account.id)
    } catch (fault) {
      // Whoever is told that it failed tries again, and must not find their own name taken.
      this.accounts.delete(account.id)
      void this.saved(account.id).catch(() => {})
      throw fault
    }
    return account
  }

  async update(id: string, changes: AccountChanges): Promise<Account | null> {
    const before = this.accounts.get(id)
    if (!before) return null
    const account = { ...before, ...changes, updatedAt: new Date().toISOString() }
    this.accounts.set(id, account)
    await this.saved(id)
    for (const listener of this.updateListeners) {
      try {
        listener(account, changes)
      } catch (fault) {
        console.error(`  An account listener failed: ${reasonOf(fault)}`)
      }
    }
    return account
  }

  onUpdate(listener: OnUpdate): void {
    this.updateListeners.push(listener)
  }

  async remove(id: string): Promise<boolean> {
    const account = this.accounts.get(id)
    if (!account) return false
    for (const listener of this.removalListeners) {
      try {
        await listener(account)
      } catch (fault) {
        console.error(`  An account-removal listener failed: ${reasonOf(fault)}`)
      }
    }
    this.accounts.delete(id)
    await this.saved(id)
    return true
  }

  onRemove(listener: OnRemove): void {
    this.removalListeners.push(listener)
  }

  flush(): void {}

  /** Settles when the change to this account is where it must be before anybody is told. */
  protected async saved(_id: string): Promise<void> {}

  private find(wanted: (account: Account) => boolean): Account | null {
    for (const account of this.accounts.values()) if (wanted(account)) return account
    return null
  }
}

const FILE = 'accounts.json'

/** The same, kept in one sealed file. The folder must exist: it is meant to be a drive that somebody unlocks. */
export class FileAccountStore extends MemoryAccountStore {
  private readonly file: SealedRecords

  constructor(dir: string, secrets: Secrets) {
    super()
    this.file = new SealedRecords({ dir, secrets }, FILE, {
      version: 2,
      sections: [{ name: 'accounts', form: 'list' }],
      whenUnreadable: 'refuse',
      whole: () => ({ version: 2, accounts: this.all() }),
    })
    for (const account of readAccounts(this.open(dir), join(dir, FILE))) {
      this.accounts.set(account.id, account)
    }
    this.file.startFrom('accounts', this.accounts)
    if (this.file.wasPlain) this.file.writeNow()
  }

  override flush(): void {
    this.file.flush()
  }

  protected override saved(id: string): Promise<void> {
    const account = this.peek(id)
    if (account) this.file.set('accounts', id, account)
    else this.file.delete('accounts', id)
    return this.file.written()
  }

  private open(dir: string): unknown {
    try {
      return this.file.read()
    } catch (fault) {
      if (fault instanceof WrongContent) {
        throw new PlainError(
          `${join(dir, FILE)} holds no accounts. Put the right file in its place, from a backup for example. Refusing to start rather than lose the accounts.`,
        )
      }
      if (!looksEncrypted(readFileSync(join(dir, FILE), 'utf8').trim())) {
        // The parser's own error would print the line of the slip, and with it everybody's address and password hash.
        throw new PlainError(
          `${join(dir, FILE)} isn’t valid JSON. Correct it, or put the right file in its place, from a backup for example. Refusing to start rather than lose the accounts.`,
        )
      }
      throw new PlainError(
        `The accounts in ${dir} could not be opened with this machine’s key. That key is not the one they were encrypted with. Restore the right account-key.json, or point quorvell.local.json at a different accounts folder. Refusing to start rather than lose the accounts.`,
      )
    }
  }
}
