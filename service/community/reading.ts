// What everybody may read, signed in or not.
import type { JsonRoutes } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import { fitting, oneOf } from '../../ground/input/shape.ts'
import {
  FORUM_PICTURES,
  type ForumFront,
  type ServiceRefusal,
  type ThreadSort,
} from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { BOARD, BOARDS, LICENCES, LIMITS, REQUEST_KINDS, STATUSES } from './boards.ts'
import { startedThreads } from './daily-cap.ts'
import type { CommunityAuth, CommunityParts } from './parts.ts'
import { isStatus } from './records.ts'
import { publicProfile, viewsFor } from './views.ts'

/**
 * Caps the rows sent for one board, not what is counted: with 250 matching threads, the board's
 * page gets the first 200 in the chosen order.
 */
const MAX_LISTED = 200
const MAX_NAME = 64
const isSort = oneOf<ThreadSort>('recent', 'new', 'top')

const NO_BOARD: ServiceRefusal = { status: 404, error: 'There’s no board by that name.' }
const NO_THREAD: ServiceRefusal = { status: 404, error: 'That thread isn’t there any more.' }
const NOBODY: ServiceRefusal = { status: 404, error: 'No such person.' }

export function mountReading(
  routes: JsonRoutes<Account>,
  auth: CommunityAuth,
  { community, discord }: Pick<CommunityParts, 'community' | 'discord'>,
): void {
  const forum = { auth, community }

  // Of the linked Discord account just the username is passed on; whatever else the link holds
  // stays on the server.
  function me(account: Account): ForumFront['me'] {
    const { username, tier, emailVerified, discord: linked } = account
    return {
      username,
      tier,
      emailVerified,
      discord: linked ? { username: linked.username } : null,
      ...publicProfile(community, account.id),
      ...startedThreads(account, community),
    }
  }

  routes.get('/api/community', { who: 'anyone' }, ({ account }) => {
    const { staff, summary } = viewsFor(account, forum)
    return {
      accountsOn: auth.enabled,
      signedIn: account !== null,
      me: account && me(account),
      staff,
      boards: BOARDS.map((board) => {
        // Asked without `staff`, whoever is looking, so the count doesn't change with the visitor.
        // The first entry is shown as the latest, which relies on the order that `list` uses when
        // no sort is named; an empty board gives null.
        const threads = community.list({ board: board.key })
        const [latest] = threads
        return { ...board, threads: threads.length, latest: latest ? summary(latest) : null }
      }),
      kinds: REQUEST_KINDS,
      licences: LICENCES,
      statuses: STATUSES,
      limits: LIMITS,
      discord: discord?.publicInfo(account) ?? null,
    }
  })

  routes.get('/api/community/board/:key', { who: 'anyone' }, ({ request, account }) => {
    const board = BOARD.get(request.params.key)
    if (!board) return NO_BOARD
    const { staff, summary } = viewsFor(account, forum)
    // Without a fitting sort, the board for requests goes by votes and the others by what is
    // recent.
    const sort = fitting(request.query.sort, isSort) ?? (board.requests ? 'top' : 'recent')
    const status = fitting(request.query.status, isStatus)
    // Just the exact text "1" asks for the archive; `?archived=true` still gives the current
    // threads.
    const archived = request.query.archived === '1'
    const threads = community.list({ board: board.key, sort, staff, status, archived })
    return { board, sort, archived, threads: threads.slice(0, MAX_LISTED).map(summary) }
  })

  routes.get('/api/community/thread/:id', { who: 'anyone' }, ({ request, account }) => {
    const thread = community.thread(text(request.params.id))
    const { staff, whole } = viewsFor(account, forum)
    // A hidden thread gets the same 404 as one that doesn't exist, so the answer doesn't give away
    // that it is there.
    return thread && (staff || !thread.hidden) ? whole(thread) : NO_THREAD
  })

  routes.get('/api/community/person/:username', { who: 'anyone' }, ({ request, account }) => {
    // Lower case because accounts are looked up by their username key, so `/person/ANN` finds Ann.
    // An empty name skips the lookup.
    const key = text(request.params.username, MAX_NAME).toLowerCase()
    const person = key ? auth.accounts?.findByUsernameKey(key) : null
    if (!person) return NOBODY
    const { staff, authorOf } = viewsFor(account, forum)
    const { name, tier, tierName, team, tags, avatar, status } = authorOf(
      person.id,
      person.username,
    )
    const about = { name, tier, tierName, team, tags, avatar, status: status || null }
    const profile = community.profile(person.id)
    // The account id is used for lookups and left out of the answer. For visitors the `pictures`
    // key is missing altogether, since spreading `false` adds nothing.
    return {
      ...about,
      since: monthOf(person.createdAt),
      posts: community.postCount(person.id),
      ...(staff && { pictures: FORUM_PICTURES.filter((which) => profile[which] !== null) }),
    }
  })
}

/** "September 2026" */
function monthOf(time: string): string | null {
  // An unreadable date gives null instead of the words "Invalid Date". The month is read in UTC,
  // so 2026-08-31T23:30Z stays August wherever the server runs.
  const joined = new Date(time)
  if (Number.isNaN(joined.getTime())) return null
  return joined.toLocaleDateString('en-US', { month: 'long', year: 'numeric', timeZone: 'UTC' })
}
