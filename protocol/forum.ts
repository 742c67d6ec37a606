// The forum's addresses, and what a page is shown of threads, posts and people. Never an address, never an
// account's id.

import type { IsoTime } from './accounts.ts'
import type { Nothing, Route } from './basics.ts'
import type { Tier } from './people.ts'

export type BoardKey = 'announcements' | 'general' | 'lfg' | 'help' | 'homebrew' | 'requests'
export type RequestKind = 'book' | 'set' | 'module' | 'system' | 'maps' | 'tokens' | 'other'
export type Licence = 'mine' | 'open' | 'publisher'
export type RequestStatus = 'open' | 'reviewing' | 'accepted' | 'added' | 'declined'
export type ThreadSort = 'recent' | 'new' | 'top'

export interface Board {
  key: BoardKey
  /** Its public address; it never changes. */
  slug: string
  name: string
  emoji: string
  what: string
  staffOnly: boolean
  requests: boolean
}

export interface PublicProfile {
  status: string
  /** The address of the picture. */
  avatar: string | null
  banner: string | null
  bannerMoves: boolean
}

export interface Author extends PublicProfile {
  name: string
  tier: Tier
  tierName: string
  team: boolean
  tags: readonly string[]
}

export interface ShopRequestView {
  kind: RequestKind
  kindName: string
  licence: Licence
  licenceName: string
  link: string
  status: RequestStatus
  statusName: string
  staffNote: string
  votes: number
  voted: boolean
}

export interface ThreadSummary {
  id: string
  board: BoardKey
  title: string
  author: Author
  createdAt: IsoTime
  lastAt: IsoTime
  replies: number
  pinned: boolean
  locked: boolean
  archived: boolean
  hidden: boolean
  request: ShopRequestView | null
}

export type ReplyView =
  | { id: string; removed: true; createdAt: IsoTime }
  | {
      id: string
      removed?: undefined
      body: string
      author: Author
      createdAt: IsoTime
      editedAt: IsoTime | null
      hidden: boolean
      mine: boolean
    }

/** One thread whole: its replies themselves stand where a summary counts them. */
export interface ThreadView extends Omit<ThreadSummary, 'replies'> {
  body: string
  editedAt: IsoTime | null
  mine: boolean
  replies: ReplyView[]
}

export interface ForumLimits {
  title: number
  body: number
  reply: number
  link: number
  note: number
  status: number
}

/** What the forum says of the Discord server to whoever asks. */
export interface DiscordInfo {
  invite: string | null
  /** Where the reader's account is linked; null when that isn't possible here. */
  connect: string | null
  /** The name of the reader's linked Discord account. */
  linked: string | null
}

export interface Myself extends PublicProfile {
  username: string
  tier: Tier
  emailVerified: boolean
  discord: { username: string } | null
  /** No daily cap on new threads. */
  unlimited: boolean
  startedToday: number
  nextThreadAt: IsoTime | null
}

export interface ForumFront {
  accountsOn: boolean
  signedIn: boolean
  me: Myself | null
  staff: boolean
  boards: (Board & { threads: number; latest: ThreadSummary | null })[]
  kinds: Record<RequestKind, string>
  licences: Record<Licence, string>
  statuses: Record<RequestStatus, string>
  limits: ForumLimits
  discord: DiscordInfo | null
}

/** Of what a report of a post is headed with. */
export const MAX_REPORT_REASON = 80

/** The largest pictures that are taken, in bytes. */
export const AVATAR_BYTES = 256 * 1024
export const BANNER_BYTES = 2 * 1024 * 1024

/** What a member shows of themselves. */
export const FORUM_PICTURES = ['avatar', 'banner'] as const
export type ForumPicture = (typeof FORUM_PICTURES)[number]

export const MAX_TAKE_DOWN_REASON = 200

/** The card behind a name. */
export interface PersonCard {
  name: string
  tier: Tier
  tierName: string
  team: boolean
  tags: readonly string[]
  avatar: string | null
  status: string | null
  /** "September 2026" */
  since: string | null
  posts: number
  /** What the team may take down; for nobody else. */
  pictures?: readonly ForumPicture[]
}

interface Ok {
  ok: true
}

/** Addresses that are sent a picture's own bytes, with its type. */
export interface ForumPictures {
  '/api/community/avatar': Ok & { avatar: string }
  '/api/community/banner': Ok & { banner: string; moves: boolean }
}

/** Without `replyId` the thread itself is meant. */
export interface ForumPosts {
  '/api/community/thread': Route<
    {
      board: BoardKey
      title: string
      body: string
      /** Null where nothing was chosen; the answer says what is missing. */
      request?: { kind: RequestKind | null; licence: Licence | null; link: string }
    },
    Ok & { id: string }
  >
  '/api/community/reply': Route<{ id: string; body: string }, Ok>
  '/api/community/edit': Route<
    { id: string; replyId?: string | null; title?: string; body: string },
    Ok
  >
  '/api/community/profile': Route<{ status: string }, Ok & { status: string }>
  '/api/community/avatar/remove': Route<Nothing, Ok>
  '/api/community/banner/remove': Route<Nothing, Ok>
  '/api/community/take-down': Route<{ username: string; which: ForumPicture; reason: string }, Ok>
  '/api/community/vote': Route<{ id: string; on?: boolean }, Ok & { votes: number; voted: boolean }>
  '/api/community/withdraw': Route<{ id: string; replyId?: string | null }, Ok>
  '/api/community/report': Route<
    { id: string; replyId?: string | null; reason: string; detail: string },
    Ok
  >
  '/api/community/moderate': Route<
    {
      id: string
      replyId?: string | null
      pinned?: boolean
      locked?: boolean
      archived?: boolean
      hidden?: boolean
      status?: RequestStatus
      staffNote?: string
    },
    Ok
  >
}

export interface ForumReads {
  '/api/community': ForumFront
  /** With `sort`, `status` and `archived` in its query, if any. */
  '/api/community/board/:key': {
    board: Board
    sort: ThreadSort
    archived: boolean
    threads: ThreadSummary[]
  }
  '/api/community/thread/:id': ThreadView
  '/api/community/person/:username': PersonCard
}
