// What of the forum leaves the server. Never an address, an account's id or who voted; and of what is hidden, others
// than staff are told at most that there was something.
import { TIERS } from '../../ground/tiers.ts'
import type {
  Author,
  PublicProfile,
  ReplyView,
  ShopRequestView,
  ThreadSummary,
  ThreadView,
} from '../../protocol/index.ts'
import type { Account, Auth } from '../accounts/account.ts'
import { can, isOwner, readOwnerEmail, tagsOf } from '../accounts/staff/permissions.ts'
import { LICENCES, REQUEST_KINDS, STATUSES } from './boards.ts'
import type { Picture, Reply, Thread } from './records.ts'
import type { Community } from './store.ts'

export interface Forum {
  auth: Pick<Auth, 'enabled' | 'accounts'>
  community: Community
}

export const RIGHT = 'community.moderate'

export const isStaff = (account: Account | null) => can(account, readOwnerEmail(), RIGHT)

export const pictureAddress = ({ file }: Picture) => `/api/community/avatar/${file}`

export const isMoving = ({ type }: Picture) => type === 'image/gif'

export function publicProfile(
  community: Pick<Community, 'profile'>,
  accountId: string | null,
): PublicProfile {
  const { status, avatar, banner } = community.profile(accountId)
  return {
    status,
    avatar: avatar && pictureAddress(avatar),
    banner: banner && pictureAddress(banner),
    bannerMoves: banner !== null && isMoving(banner),
  }
}

export type Views = ReturnType<typeof viewsFor>

/** For one answer: whoever wrote fifty of its posts is looked up once. */
export function viewsFor(asker: Account | null, { auth, community }: Forum) {
  const staff = isStaff(asker)
  const ownerEmail = readOwnerEmail()
  const authors = new Map<string, Author>()

  function authorOf(accountId: string | null, name: string): Author {
    const key = `${accountId} ${name}`
    const known = authors.get(key)
    if (known) return known
    const account = accountId ? (auth.accounts?.peek(accountId) ?? null) : null
    const tier = account?.tier ?? 'free'
    const author: Author = {
      name,
      tier,
      tierName: TIERS.find((each) => each.key === tier)?.name ?? 'Free Member',
      team: isOwner(account, ownerEmail) || can(account, ownerEmail, RIGHT),
      tags: tagsOf(account, ownerEmail),
      ...publicProfile(community, accountId),
    }
    authors.set(key, author)
    return author
  }

  const isMine = (post: Reply) => asker !== null && post.authorId === asker.id

  function requestView({ request }: Thread): ShopRequestView | null {
    if (!request) return null
    const { kind, licence, link, status, staffNote, votes } = request
    return {
      kind,
      kindName: REQUEST_KINDS[kind],
      licence,
      licenceName: LICENCES[licence],
      link,
      status,
      statusName: STATUSES[status],
      staffNote,
      votes: votes.length,
      voted: asker !== null && votes.includes(asker.id),
    }
  }

  function summary(thread: Thread): ThreadSummary {
    const { id, board, title, createdAt, lastAt, pinned, locked, archived, hidden } = thread
    return {
      id,
      board,
      title,
      author: authorOf(thread.authorId, thread.author),
      createdAt,
      lastAt,
      replies: thread.replies.filter((reply) => !reply.hidden).length,
      pinned,
      locked,
      archived,
      hidden,
      request: requestView(thread),
    }
  }

  function replyView(reply: Reply): ReplyView {
    const { id, body, createdAt, editedAt = null, hidden } = reply
    if (hidden && !staff) return { id, removed: true, createdAt }
    const author = authorOf(reply.authorId, reply.author)
    return { id, body, author, createdAt, editedAt, hidden, mine: isMine(reply) }
  }

  function whole(thread: Thread): ThreadView {
    const { body, editedAt = null, replies } = thread
    const mine = isMine(thread)
    return { ...summary(thread), body, editedAt, mine, replies: replies.map(replyView) }
  }

  return { staff, authorOf, summary, whole }
}
