// What a thread on the board for requests carries: something that the shop should have, voted for by members and
// answered by the team.
import { record } from '../../ground/input/read.ts'
import {
  type Answer,
  type IsoTime,
  type Licence,
  type RequestKind,
  type RequestStatus,
  refuse,
} from '../../protocol/index.ts'
import { LIMITS, STATUSES } from './boards.ts'
import { clean, cleanLink } from './clean.ts'
import { isKind, isLicence, isStatus, type ShopRequest, type Thread } from './records.ts'

/** As somebody typed it. Whoever asks for something has voted for it. */
export function newRequest(
  typed: unknown,
  authorId: string,
): { request: ShopRequest } | { error: string } {
  const { kind, licence, link: address } = record(typed)
  if (!isKind(kind)) return refuse('Say what kind of thing you’re asking for.')
  if (!isLicence(licence)) {
    return refuse(
      'Say who holds the rights to it — we can only ever add what its owner agrees to, or what is openly licensed.',
    )
  }
  const link = cleanLink(address)
  if (link === null) return refuse('That link needs to start with https://.')
  return { request: { kind, licence, link, status: 'open', staffNote: '', votes: [authorId] } }
}

export const votingClosed = ({ status }: ShopRequest) => status === 'declined' || status === 'added'

export function withVote(request: ShopRequest, accountId: string, on: boolean): ShopRequest {
  const others = request.votes.filter((id) => id !== accountId)
  return { ...request, votes: on ? [...others, accountId] : others }
}

/** With the team's answer, as far as one was sent. */
export function answered(
  request: ShopRequest,
  { status, staffNote }: { status?: unknown; staffNote?: unknown },
  by: string,
): Answer<{ request: ShopRequest }> {
  if (status !== undefined && !isStatus(status)) {
    return refuse(`No such status. One of: ${Object.keys(STATUSES).join(', ')}.`)
  }
  const decided = status && { status, decidedBy: by, decidedAt: new Date().toISOString() }
  const noted = staffNote !== undefined && { staffNote: clean(staffNote, LIMITS.note) }
  return { ok: true, request: { ...request, ...decided, ...noted } }
}

/** A request as the team reviews it: how many want it, never who. */
export interface QueuedRequest {
  id: string
  title: string
  body: string
  kind: RequestKind
  licence: Licence
  link: string
  status: RequestStatus
  staffNote: string
  votes: number
  author: string
  createdAt: IsoTime
  hidden: boolean
  replies: { author: string; body: string }[]
}

export function queued(thread: Thread, request: ShopRequest): QueuedRequest {
  const { id, title, body, author, createdAt, hidden } = thread
  const { kind, licence, link, status, staffNote, votes } = request
  const about = { kind, licence, link, status, staffNote, votes: votes.length }
  const shown = thread.replies.filter((reply) => !reply.hidden)
  const replies = shown.map((reply) => ({ author: reply.author, body: reply.body }))
  return { id, title, body, ...about, author, createdAt, hidden, replies }
}
