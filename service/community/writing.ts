// What members may do in the forum, and how often.
import type { JsonRoutes } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { MAX_REPORT_REASON, type Milliseconds, type ServiceRefusal } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { BOARD } from './boards.ts'
import { refusalToStart } from './daily-cap.ts'
import { limiter } from './limits.ts'
import type { CommunityParts } from './parts.ts'
import { MODERATING, POSTING } from './posting.ts'
import { postOf } from './posts.ts'
import type { Thread } from './records.ts'
import { isStaff } from './views.ts'

const MINUTE: Milliseconds = 60_000

const slow = (error: string): ServiceRefusal => ({ status: 429, error })
const SLOW_DOWN = slow('Slow down a little.')

export function mountWriting(
  routes: JsonRoutes<Account>,
  { community, tickets, discord }: CommunityParts,
): void {
  const threadsPer = limiter(3, 10 * MINUTE)
  /** Edits too. */
  const repliesPer = limiter(8, MINUTE)
  const votesPer = limiter(30, MINUTE)
  const reportsPer = limiter(5, 60 * MINUTE)

  routes.post('/api/community/thread', POSTING, async (typed, { account }) => {
    const refusal = refusalToStart(account, community)
    if (refusal) return refusal
    if (!threadsPer.take(account.id)) {
      return slow('That’s a lot of new threads. Give it a few minutes.')
    }
    const started = await community.create(account, typed, { staff: isStaff(account) })
    if ('error' in started) {
      // Only threads that were started count.
      threadsPer.giveBack(account.id)
      return started
    }
    void announce(started.thread)
    return { ok: true, id: started.thread.id }
  })

  /** What the team says is said on Discord too. The forum doesn't wait for it. */
  async function announce({ id, board, title, body, author }: Thread): Promise<void> {
    if (!BOARD.get(board)?.staffOnly) return
    try {
      await discord?.announce({ id, title, body, author })
    } catch (fault) {
      console.error(`  Discord: couldn't post the announcement: ${reasonOf(fault)}`)
    }
  }

  routes.post('/api/community/reply', POSTING, async ({ id, body }, { account }) => {
    if (!repliesPer.take(account.id)) return SLOW_DOWN
    const replied = await community.reply(account, text(id), body)
    return 'error' in replied ? replied : { ok: true }
  })

  routes.post('/api/community/edit', POSTING, async (typed, { account }) => {
    if (!repliesPer.take(account.id)) return SLOW_DOWN
    const rights = { staff: isStaff(account) }
    const edited = await community.edit(account, { ...typed, id: text(typed.id) }, rights)
    return 'error' in edited ? edited : { ok: true }
  })

  routes.post('/api/community/profile', POSTING, ({ status }, { account }) =>
    community.setStatus(account.id, status),
  )

  routes.post('/api/community/vote', POSTING, ({ id, on }, { account }) => {
    if (!votesPer.take(account.id)) return SLOW_DOWN
    return community.vote(account, text(id), typeof on === 'boolean' ? on : undefined)
  })

  routes.post('/api/community/withdraw', POSTING, async ({ id, replyId }, { account }) => {
    const withdrawn = await community.withdraw(account, text(id), text(replyId))
    return 'error' in withdrawn ? withdrawn : { ok: true }
  })

  routes.post('/api/community/report', POSTING, async (typed, { account }) => {
    if (!tickets) return { status: 503, error: 'Reports aren’t kept on this server.' }
    if (!reportsPer.take(account.id)) {
      return slow('You’ve sent a lot of reports. We’ll get to them.')
    }
    const thread = community.thread(text(typed.id))
    const replyId = text(typed.replyId)
    const post = thread && postOf(thread, replyId)
    if (!post) return { status: 404, error: 'That isn’t there.' }
    const place = `Thread “${thread.title}” (${thread.id})${replyId && `, reply ${replyId}`}:`
    const words = [place, post.body.slice(0, 1200), text(typed.detail, 600)]
    await tickets.openReport({
      reason: `Forum: ${text(typed.reason, MAX_REPORT_REASON) || 'a post'}`,
      detail: words.join('\n\n'),
      accountId: account.id,
      username: account.username,
      about: { name: post.author, accountId: post.authorId },
      gameId: `forum:${thread.id}`,
      gameName: 'Community forums',
    })
    return { ok: true }
  })

  routes.post('/api/community/moderate', MODERATING, async ({ id, ...changes }, { account }) => {
    const moderated = await community.moderate(account, text(id), changes)
    return 'error' in moderated ? moderated : { ok: true }
  })
}
