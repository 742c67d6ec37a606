// Who is signed in. A browser holds a token and the service only its hash, so a copy of this list signs nobody in.
import { makePatientClock } from '../../../ground/clock.ts'
import { record } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import { isFlag, isNumber, isText, membersFitting, shape } from '../../../ground/input/shape.ts'
import { SealedRecords } from '../../../ground/secrets/sealed-records.ts'
import type { Secrets } from '../../../ground/secrets/secrets.ts'
import { newToken, tokenHash } from '../../../ground/secrets/tokens.ts'
import type { Milliseconds } from '../../../protocol/index.ts'
import type { TokenHash } from '../account.ts'

const MINUTE: Milliseconds = 60_000
const DAY: Milliseconds = 24 * 60 * MINUTE
/** A session that isn't used for so long ends. */
export const IDLE_MS = 7 * DAY
/** One older than this ends however much it is used: the outer bound on a stolen token. */
export const ABSOLUTE_MS = 30 * DAY
export const REMEMBERED_IDLE_MS = 90 * DAY
export const REMEMBERED_ABSOLUTE_MS = 365 * DAY

const WRITE_DELAY: Milliseconds = 5000
/** How long a change that is made in passing waits for another write to carry it. */
const IN_PASSING = 10 * MINUTE
const MAX_TOKEN = 100
/** Of one account: more browsers than anybody has, and no way to fill the memory. */
const MOST_SESSIONS = 100

interface Session {
  accountId: string
  createdAt: Milliseconds
  lastSeen: Milliseconds
  /** "Keep me signed in": a statement about a machine of one's own. */
  remember: boolean
}

const isSession = shape<Session>({
  accountId: isText,
  createdAt: isNumber,
  lastSeen: isNumber,
  remember: isFlag,
})

function isOver({ createdAt, lastSeen, remember }: Session, now = Date.now()): boolean {
  const [idle, absolute] = remember
    ? [REMEMBERED_IDLE_MS, REMEMBERED_ABSOLUTE_MS]
    : [IDLE_MS, ABSOLUTE_MS]
  return now - lastSeen > idle || now - createdAt > absolute
}

/** Forgets everybody when the process ends. */
export class MemorySessionStore {
  protected readonly sessions = new Map<TokenHash, Session>()
  private readonly ofAccount = new Map<string, Set<TokenHash>>()
  private readonly surelyPast = makePatientClock()

  /** Answers the token for the browser. */
  create(accountId: string, { remember = false } = {}): string {
    this.makeRoom(accountId)
    const token = newToken()
    const key = tokenHash(token)
    const now = Date.now()
    this.keep(key, { accountId, createdAt: now, lastSeen: now, remember })
    this.changed(key)
    return token
  }

  /** The account of a live session, which stays alive by being asked for. */
  check(token: string | null): string | null {
    if (token === null || token.length > MAX_TOKEN) return null
    const key = tokenHash(token)
    const session = this.sessions.get(key)
    if (!session || isOver(session)) return null
    session.lastSeen = Date.now()
    this.changed(key, 'in passing')
    return session.accountId
  }

  revoke(token: string | null): void {
    if (token !== null) this.end(tokenHash(token))
  }

  revokeAll(accountId: string): void {
    this.revokeOthers(accountId, null)
  }

  /** Ends the account's sessions but for the one of this token. */
  revokeOthers(accountId: string, keepToken: string | null): void {
    const kept = keepToken === null ? null : tokenHash(keepToken)
    for (const key of this.ofAccount.get(accountId) ?? []) if (key !== kept) this.end(key)
  }

  /** Whoever is over counts as signed out already; a clock that is wrong for a while must not forget them all. */
  prune(): void {
    const now = this.surelyPast()
    for (const [key, session] of this.sessions)
      if (isOver(session, now)) this.end(key, 'in passing')
  }

  flush(): void {}

  protected keep(key: TokenHash, session: Session): void {
    this.sessions.set(key, session)
    const held = this.ofAccount.get(session.accountId) ?? new Set()
    this.ofAccount.set(session.accountId, held.add(key))
  }

  /** For one more session. Those that weren't used for longest go. */
  private makeRoom(accountId: string): void {
    const held = this.ofAccount.get(accountId)
    if (!held || held.size < MOST_SESSIONS) return
    const lastSeen = (key: TokenHash) => this.sessions.get(key)?.lastSeen ?? 0
    const oldestFirst = [...held].sort((one, other) => lastSeen(one) - lastSeen(other))
    for (const key of oldestFirst.slice(0, 1 - MOST_SESSIONS)) this.end(key)
  }

  private end(key: TokenHash, how?: 'in passing'): void {
    const session = this.sessions.get(key)
    if (!session) return
    this.sessions.delete(key)
    const held = this.ofAccount.get(session.accountId)
    held?.delete(key)
    if (held?.size === 0) this.ofAccount.delete(session.accountId)
    this.changed(key, how)
  }

  /** What changes in passing can wait longer for the disk. */
  protected changed(_key: TokenHash, _how?: 'in passing'): void {}
}

/**
 * The same in a sealed file, so that a restart signs nobody out. Every request touches a session, so the file is
 * written at most every few seconds. One that can't be read only means that everybody signs in again.
 */
export class FileSessionStore extends MemorySessionStore {
  private readonly file: SealedRecords
  private readonly delayMs: Milliseconds
  private timer: NodeJS.Timeout | null = null
  /** The sessions that the file holds otherwise or not at all, and since when. */
  private readonly behind = new Map<TokenHash, Milliseconds>()

  constructor(dir: string, secrets: Secrets, { delayMs = WRITE_DELAY } = {}) {
    super()
    this.delayMs = delayMs
    this.file = new SealedRecords({ dir, secrets }, 'sessions.json', {
      version: 1,
      sections: [{ name: 'sessions', form: 'map' }],
      whenUnreadable: 'empty',
      whole: () => ({ version: 1, sessions: Object.fromEntries(this.sessions) }),
    })
    const held = membersFitting(record(this.file.read()).sessions, isSession)
    for (const [key, session] of Object.entries(held)) this.keep(key, session)
    this.file.startFrom('sessions', this.sessions)
  }

  /** A failure is logged, and the next write carries what this one would have. */
  async writeNow(): Promise<void> {
    this.handOver()
    try {
      await this.file.written()
    } catch (fault) {
      console.error(`  Couldn't save sessions: ${reasonOf(fault)}`)
    }
  }

  override flush(): void {
    if (this.timer) clearTimeout(this.timer)
    this.timer = null
    this.handOver()
    this.file.flush()
  }

  /** Written at once, or whoever was thrown out would be back after a crash. */
  override revokeOthers(accountId: string, keepToken: string | null): void {
    super.revokeOthers(accountId, keepToken)
    void this.writeNow()
  }

  protected override changed(key: TokenHash, how?: 'in passing'): void {
    const now = Date.now()
    const since = this.behind.get(key) ?? now
    this.behind.set(key, since)
    if (how === 'in passing' && now - since < IN_PASSING) return
    // A write that is already waiting will carry this change too.
    this.timer ??= setTimeout(() => {
      this.timer = null
      void this.writeNow()
    }, this.delayMs).unref()
  }

  private handOver(): void {
    this.prune()
    for (const key of this.behind.keys()) {
      const session = this.sessions.get(key)
      if (session) this.file.set('sessions', key, session)
      else this.file.delete('sessions', key)
    }
    this.behind.clear()
  }
}
