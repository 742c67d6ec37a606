// The forum: its threads and its members' profiles, all in memory and in one sealed file. It is told who is staff and
// judges nobody. A change is made at once, answered when it is on the disk, and taken back when it can't get there.
import { setImmediate } from 'node:timers/promises'
import type { Secrets } from '../../ground/secrets/secrets.ts'
import {
  type Answer,
  type IsoTime,
  type Milliseconds,
  type RequestStatus,
  refuse,
} from '../../protocol/index.ts'
import { MAX_THREADS } from './boards.ts'
import { type OpenForum, openForum } from './forum-file.ts'
import { crowdedOut, type Listing, listed } from './list.ts'
import {
  edited,
  type Member,
  type Moderation,
  moderated,
  replied,
  started,
  type TypedEdit,
  type TypedThread,
  withdrawn,
  without,
} from './posts.ts'
import { NO_PROFILE, statusLine } from './profiles.ts'
import type { ForumProfile, Picture, Reply, Thread } from './records.ts'
import { type QueuedRequest, queued, votingClosed, withVote } from './requests.ts'

interface Staff {
  staff: boolean
}

export class Community {
  /** Where its file lies; null while nothing reaches the disk. */
  readonly dir: string | null
  private readonly forum: OpenForum

  /** Without a folder it lives in memory. */
  constructor(dir: string | null = null, secrets: Secrets | null = null) {
    this.forum = openForum({ dir, secrets })
    this.dir = this.forum.file.broken ? null : dir
  }

  /** Hidden ones too. */
  thread(id: string): Thread | null {
    return this.forum.threads.get(id) ?? null
  }

  list(listing: Listing = {}): Thread[] {
    return listed(this.forum.threads.values(), listing)
  }

  async create(
    by: Member,
    typed: TypedThread,
    { staff }: Staff = { staff: false },
  ): Promise<Answer<{ thread: Thread }>> {
    return this.kept(started(by, typed, { staff }))
  }

  async reply(by: Member, id: string, body: unknown): Promise<Answer<{ reply: Reply }>> {
    return this.kept(replied(this.thread(id), by, body))
  }

  /** Without `on` the vote turns over. */
  async vote(
    by: Member,
    id: string,
    on?: boolean,
  ): Promise<Answer<{ votes: number; voted: boolean }>> {
    const thread = this.thread(id)
    if (!thread?.request || thread.hidden) return refuse('There’s no request by that id.')
    if (votingClosed(thread.request)) return refuse('Voting on this one has closed.')
    const before = thread.request.votes.includes(by.id)
    const voted = on ?? !before
    const request = withVote(thread.request, by.id, voted)
    if (voted !== before) await this.keep({ ...thread, request })
    return { ok: true, votes: request.votes.length, voted }
  }

  async edit(
    by: Member,
    { id, ...typed }: TypedEdit & { id: string },
    { staff }: Staff = { staff: false },
  ): Promise<Answer> {
    return this.kept(edited(this.thread(id), by, typed, { staff }))
  }

  /** Without a reply's id it is the thread. */
  async withdraw(by: Member, id: string, replyId = ''): Promise<Answer> {
    return this.kept(withdrawn(this.thread(id), by, replyId))
  }

  /** `by` is one of the staff. */
  async moderate(by: Member, id: string, changes: Moderation): Promise<Answer<{ thread: Thread }>> {
    return this.kept(moderated(this.thread(id), by, changes))
  }

  /** Of an account, over all boards, without what is hidden. */
  postCount(accountId: string | null): number {
    if (!accountId) return 0
    const counts = (post: Reply) => post.authorId === accountId && !post.hidden
    let posts = 0
    for (const thread of this.forum.threads.values()) {
      if (counts(thread)) posts += 1
      for (const reply of thread.replies) if (counts(reply)) posts += 1
    }
    return posts
  }

  /** How many threads an account started within the last `ms`, whatever became of them. */
  threadsSince(accountId: string, ms: Milliseconds, now: Milliseconds = Date.now()): number {
    return this.startedWithin(accountId, ms, now).length
  }

  /** When the oldest of those stops counting. */
  nextThreadAt(
    accountId: string,
    ms: Milliseconds,
    now: Milliseconds = Date.now(),
  ): IsoTime | null {
    const times = this.startedWithin(accountId, ms, now)
    return times.length > 0 ? new Date(Math.min(...times) + ms).toISOString() : null
  }

  profile(accountId: string | null): ForumProfile {
    return this.forum.profiles.get(accountId ?? '') ?? NO_PROFILE
  }

  async setStatus(accountId: string, typed: unknown): Promise<Answer<{ status: string }>> {
    const line = statusLine(typed)
    if (!('error' in line)) await this.keepProfile(accountId, { status: line.status })
    return line
  }

  /** Answers the picture that it replaces, whose file is then nobody's. */
  async setAvatar(accountId: string, avatar: Picture | null): Promise<Picture | null> {
    const before = this.profile(accountId).avatar
    if (avatar !== before) await this.keepProfile(accountId, { avatar })
    return before
  }

  async setBanner(accountId: string, banner: Picture | null): Promise<Picture | null> {
    const before = this.profile(accountId).banner
    if (banner !== before) await this.keepProfile(accountId, { banner })
    return before
  }

  /** Takes a deleted account out of everything; its words stay. Answers whether there was anything of it. */
  async forget(accountId: string): Promise<boolean> {
    const { file, threads, profiles, changeThread, changeProfile } = this.forum
    let found = profiles.has(accountId)
    changeProfile(accountId, null)
    for (const id of [...threads.keys()]) {
      const thread = threads.get(id)
      const changed = thread && without(accountId, thread)
      if (!changed) continue
      found = true
      changeThread(id, changed)
      // Somebody who wrote everywhere takes a while, and the tables of this process go on.
      await setImmediate()
    }
    if (found) await file.written()
    return found
  }

  /** What the team looks at, the most wanted first. */
  requestQueue({
    statuses = ['open', 'reviewing'],
  }: {
    statuses?: readonly RequestStatus[]
  } = {}): QueuedRequest[] {
    return this.list({ board: 'requests', sort: 'top', staff: true }).flatMap((thread) => {
      const { request } = thread
      return request && statuses.includes(request.status) ? queued(thread, request) : []
    })
  }

  /** Writes what waits: the server stops. */
  flush(): void {
    this.forum.file.flush()
  }

  private startedWithin(accountId: string, ms: Milliseconds, now: Milliseconds): Milliseconds[] {
    return (
      Array.from(this.forum.threads.values())
        .filter(({ authorId }) => authorId === accountId)
        .map(({ createdAt }) => Date.parse(createdAt))
        // One of tomorrow was written while the clock was wrong.
        .filter((at) => at >= now - ms && at <= now)
    )
  }

  private async kept<T extends { thread: Thread }>(change: Answer<T>): Promise<Answer<T>> {
    if (!('error' in change)) await this.keep(change.thread)
    return change
  }

  private keep(thread: Thread): Promise<void> {
    const { threads, changeThread } = this.forum
    const undo = [changeThread(thread.id, thread)]
    for (const { id } of crowdedOut(threads, MAX_THREADS)) undo.push(changeThread(id, null))
    return this.saved(undo)
  }

  private keepProfile(accountId: string, changes: Partial<ForumProfile>): Promise<void> {
    const profile = { ...this.profile(accountId), ...changes }
    return this.saved([this.forum.changeProfile(accountId, profile)])
  }

  private async saved(undo: (() => void)[]): Promise<void> {
    try {
      await this.forum.file.written()
    } catch (fault) {
      for (const takeBack of undo) takeBack()
      throw fault
    }
  }
}
