// Gives each linked member the roles that their membership and their place on the team ask for, and takes those away
// that they don't. Every other role that somebody has on the server is left alone.
import { list, record, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { Turns } from '../../ground/limits/turns.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { Account, AccountChanges, AccountStore } from '../accounts/account.ts'
import { readOwnerEmail, roleOf } from '../accounts/staff/permissions.ts'
import { type RoleKey, TEAM_KEYS, TEAM_ROLES, TIER_ROLE } from './layout/roles.ts'
import { failedWith, type Rest } from './rest.ts'
import type { StateFile } from './state.ts'

/** What the bot works with: its requests, and the server that they are for. */
export interface Bot {
  rest: Rest
  guildId: string
}

export type Synced = 'skipped' | 'not-in-server' | 'synced'

const WHY = { reason: 'Quorvell membership' }
/** What an account's roles hang on. */
const DECISIVE: readonly (keyof AccountChanges)[] = [
  'tier',
  'admin',
  'permissions',
  'role',
  'email',
]
/** How long somebody who leaves may wait for a Discord that doesn't answer. */
const GOODBYE: Milliseconds = 10_000
const BETWEEN_ACCOUNTS: Milliseconds = 250
const FIRST_SWEEP: Milliseconds = 60_000
const SWEEP_EVERY: Milliseconds = 10 * 60_000

export type RoleSync = ReturnType<typeof makeRoleSync>

export function makeRoleSync(bot: Bot | null, accounts: AccountStore | null, state: StateFile) {
  /** By the Discord user: whoever an account belongs to, their roles change one after the other. */
  const turns = new Turns()
  /** Accounts that are being deleted, or were. */
  const leaving = new Set<string>()
  let timers: NodeJS.Timeout[] = []
  let sweeping = false

  const idsOf = (keys: readonly RoleKey[]) => keys.flatMap((key) => state.now.roles?.[key] ?? [])
  const managed = () => idsOf([...Object.values(TIER_ROLE), ...TEAM_KEYS])

  function wantedFor(account: Account): string[] {
    const standing = roleOf(account, readOwnerEmail())
    return idsOf([tierRole(account), ...(standing ? TEAM_ROLES[standing] : [])])
  }

  /** The account as it is now, as long as it stands and has this link. */
  function linked(id: string, user: string): Account | null {
    const account = leaving.has(id) ? null : accounts?.peek(id)
    return account?.discord?.id === user ? account : null
  }

  async function sync({ rest, guildId }: Bot, id: string, user: string): Promise<Synced> {
    if (!linked(id, user)) return 'skipped'
    const member = `/guilds/${guildId}/members/${user}`
    let held: string[]
    try {
      held = list(record(await rest.get(member)).roles).map((role) => text(role))
    } catch (fault) {
      if (failedWith(fault, 404)) return 'not-in-server'
      throw fault
    }
    const account = linked(id, user)
    if (!account) return 'skipped'
    const wanted = wantedFor(account)
    const ours = managed()
    for (const role of held.filter((each) => ours.includes(each) && !wanted.includes(each))) {
      await rest.del(`${member}/roles/${role}`, WHY)
    }
    for (const role of wanted.filter((each) => !held.includes(each))) {
      // Whoever left meanwhile must not get it back: nobody would ever take it away again.
      if (!linked(id, user)) return 'skipped'
      await rest.put(`${member}/roles/${role}`, undefined, WHY)
    }
    return 'synced'
  }

  async function syncAccount(account: Account | null): Promise<Synced> {
    const user = account?.discord?.id
    if (!bot || !user || !state.now.roles) return 'skipped'
    return turns.take(user, () => sync(bot, account.id, user))
  }

  /** All of ours that a Discord user has, as far as Discord lets us. Waits no longer than anybody should. */
  async function takeRoles(user: string): Promise<void> {
    if (!bot) return
    const taken = turns.take(user, async () => {
      for (const role of managed()) {
        // Another account may have connected the same user since.
        if (accounts?.all().some(({ id }) => linked(id, user))) return
        const path = `/guilds/${bot.guildId}/members/${user}/roles/${role}`
        await bot.rest.del(path).catch(() => {})
      }
    })
    await atMost(GOODBYE, taken)
  }

  async function sweep(): Promise<void> {
    if (sweeping) return
    sweeping = true
    const ids = accounts?.all().flatMap(({ id, discord }) => (discord ? [id] : [])) ?? []
    for (const id of ids) {
      await syncAccount(accounts?.peek(id) ?? null).catch(() => {})
      await pause(BETWEEN_ACCOUNTS)
    }
    sweeping = false
  }

  accounts?.onUpdate((account, changes) => {
    if (!account.discord || !DECISIVE.some((key) => key in changes)) return
    syncAccount(account).catch((fault) =>
      console.error(`  Discord: couldn't update ${account.username}'s role: ${reasonOf(fault)}`),
    )
  })
  accounts?.onRemove(async ({ id, discord }) => {
    leaving.add(id)
    if (discord) await takeRoles(discord.id)
  })

  return {
    syncAccount,
    takeRoles,
    /** Whether an account is there to stay. */
    stands: (id: string) => !leaving.has(id) && accounts?.peek(id) != null,
    isLinked: (id: string, user: string) => linked(id, user) !== null,
    /** Lets a job have its turn among the changes to a Discord user's roles. */
    inTurn: <T>(user: string, job: () => Promise<T>) => turns.take(user, job),
    /** The role of an account's membership, for somebody who isn't on the server yet. */
    membershipOf: (account: Account) => idsOf([tierRole(account)]),

    startSweep(every: Milliseconds = SWEEP_EVERY): void {
      if (!bot || timers.length > 0) return
      timers = [setTimeout(sweep, FIRST_SWEEP), setInterval(sweep, every)]
      for (const timer of timers) timer.unref()
    },
    stopSweep(): void {
      for (const timer of timers) clearTimeout(timer)
      timers = []
    },
  }
}

/** Waits for a job no longer than that. It goes on by itself, and how it ends is no matter here. */
export async function atMost(patience: Milliseconds, job: Promise<unknown>): Promise<void> {
  await Promise.race([job.catch(() => {}), pause(patience)])
}

const pause = (wait: Milliseconds) => new Promise<void>((over) => setTimeout(over, wait).unref())

const tierRole = ({ tier }: Account): RoleKey => TIER_ROLE[tier] ?? 'free'
