// What somebody may do with a thread, and what it becomes. Each answers the new thread and leaves the old one alone.
import { randomBytes } from 'node:crypto'
import { text } from '../../ground/input/read.ts'
import { refuseName } from '../../ground/language/language.ts'
import { type Answer, refuse } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { BOARD, LIMITS, MAX_REPLIES } from './boards.ts'
import { clean } from './clean.ts'
import type { Reply, Thread } from './records.ts'
import { answered, newRequest } from './requests.ts'

export type Member = Pick<Account, 'id' | 'username'>
type Changed<More = unknown> = Answer<{ thread: Thread } & More>

/** What somebody sent; nothing of it is believed. */
type Typed<Keys extends string> = { [Key in Keys]?: unknown }
export type TypedThread = Typed<'board' | 'title' | 'body' | 'request'>
export type TypedEdit = Typed<'replyId' | 'title' | 'body'>
const FLAGS = ['pinned', 'locked', 'archived', 'hidden'] as const
type Flag = (typeof FLAGS)[number]
export type Moderation = Typed<Flag | 'replyId' | 'status' | 'staffNote'>

interface Rights {
  staff: boolean
}

const SHORTEST_TITLE = 3
const NO_TITLE = refuse(`Give it a title of at least ${SHORTEST_TITLE} characters.`)
const NO_WORDS = refuse('Write something first.')
export const NOT_THERE = refuse('That isn’t there.')
export const GONE = refuse('That thread isn’t there any more.')

const newId = () => randomBytes(6).toString('base64url')
const now = () => new Date().toISOString()

export function started(by: Member, typed: TypedThread, { staff }: Rights): Changed {
  const board = BOARD.get(typed.board)
  if (!board) return refuse('There’s no board by that name.')
  if (board.staffOnly && !staff) {
    return refuse(`Only the team starts threads in ${board.name}. You can reply to them.`)
  }
  const title = clean(typed.title, LIMITS.title)
  if (title.length < SHORTEST_TITLE) return NO_TITLE
  const body = clean(typed.body, LIMITS.body)
  if (!body) return refuse('Write something in it.')
  const refusal = refuseName(title, 'That title')
  if (refusal) return refuse(refusal)
  const asked = board.requests ? newRequest(typed.request, by.id) : null
  if (asked && 'error' in asked) return asked
  const createdAt = now()
  const thread: Thread = {
    id: newId(),
    board: board.key,
    title,
    body,
    authorId: by.id,
    author: by.username,
    createdAt,
    lastAt: createdAt,
    pinned: false,
    locked: false,
    archived: false,
    hidden: false,
    replies: [],
    ...asked,
  }
  return { ok: true, thread }
}

export function replied(
  thread: Thread | null,
  by: Member,
  typed: unknown,
): Changed<{ reply: Reply }> {
  if (!thread || thread.hidden) return GONE
  if (thread.locked) return refuse('This thread is locked.')
  if (thread.archived) return refuse('This thread has been archived.')
  if (thread.replies.length >= MAX_REPLIES) {
    return refuse('This thread is full. Start a new one.')
  }
  const body = clean(typed, LIMITS.reply)
  if (!body) return NO_WORDS
  const createdAt = now()
  const reply: Reply = {
    id: newId(),
    body,
    authorId: by.id,
    author: by.username,
    createdAt,
    hidden: false,
  }
  const replies = [...thread.replies, reply]
  return { ok: true, thread: { ...thread, lastAt: createdAt, replies }, reply }
}

export function edited(
  thread: Thread | null,
  by: Member,
  typed: TypedEdit,
  { staff }: Rights,
): Changed {
  const replyId = text(typed.replyId)
  const post = thread && postOf(thread, replyId)
  if (!post || post.withdrawn) return NOT_THERE
  const own = post.authorId === by.id
  if (!own && !staff) return refuse('You can only edit your own posts.')
  const body = clean(typed.body, replyId ? LIMITS.reply : LIMITS.body)
  if (!body) return NO_WORDS
  const changes = { body, editedAt: now(), ...(!own && { editedBy: by.username }) }
  if (replyId || typed.title === undefined) {
    return { ok: true, thread: withPost(thread, replyId, changes) }
  }
  const title = clean(typed.title, LIMITS.title)
  if (title.length < SHORTEST_TITLE) return NO_TITLE
  const refusal = refuseName(title, 'That title')
  if (refusal) return refuse(refusal)
  return { ok: true, thread: { ...thread, ...changes, title } }
}

/** Its author takes a post down. */
export function withdrawn(thread: Thread | null, by: Member, replyId: string): Changed {
  if (!thread) return NOT_THERE
  if (postOf(thread, replyId)?.authorId !== by.id) {
    return refuse('You can only take down your own posts.')
  }
  return { ok: true, thread: withPost(thread, replyId, { hidden: true, withdrawn: true }) }
}

/** What staff do with a thread, or with one of its replies. */
export function moderated(thread: Thread | null, by: Member, changes: Moderation): Changed {
  if (!thread) return refuse('That thread isn’t there.')
  const replyId = text(changes.replyId)
  if (replyId) {
    if (!postOf(thread, replyId)) return refuse('That reply isn’t there.')
    const { hidden } = changes
    const shown = typeof hidden === 'boolean' ? { hidden } : {}
    return { ok: true, thread: withPost(thread, replyId, shown) }
  }
  const flags: { [Key in Flag]?: boolean } = {}
  for (const flag of FLAGS) {
    const on = changes[flag]
    if (typeof on === 'boolean') flags[flag] = on
  }
  if (!thread.request) return { ok: true, thread: { ...thread, ...flags } }
  const answer = answered(thread.request, changes, by.username)
  if ('error' in answer) return answer
  return { ok: true, thread: { ...thread, ...flags, request: answer.request } }
}

/** Takes somebody out of a thread and leaves their words. Null when they weren't in it. */
export function without(accountId: string, thread: Thread): Thread | null {
  const isTheirs = (post: Reply) => post.authorId === accountId
  const votes = thread.request?.votes ?? []
  const involved = isTheirs(thread) || thread.replies.some(isTheirs) || votes.includes(accountId)
  if (!involved) return null
  const nobody = { authorId: null, author: 'a deleted account' }
  return {
    ...thread,
    ...(isTheirs(thread) && nobody),
    replies: thread.replies.map((reply) => (isTheirs(reply) ? { ...reply, ...nobody } : reply)),
    ...(thread.request && {
      request: { ...thread.request, votes: votes.filter((id) => id !== accountId) },
    }),
  }
}

/** Without a reply's id, the thread itself. */
export function postOf(thread: Thread, replyId: string): Reply | undefined {
  return replyId ? thread.replies.find(({ id }) => id === replyId) : thread
}

function withPost(thread: Thread, replyId: string, changes: Partial<Reply>): Thread {
  if (!replyId) return { ...thread, ...changes }
  const replies = thread.replies.map((reply) =>
    reply.id === replyId ? { ...reply, ...changes } : reply,
  )
  return { ...thread, replies }
}
