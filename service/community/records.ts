// What the forum keeps, and how it comes out of its file.
import { own } from '../../engine/records.ts'
import { list, record, text } from '../../ground/input/read.ts'
import {
  type Guard,
  isFlag,
  isText,
  listOf,
  orNull,
  shape,
  sorted,
} from '../../ground/input/shape.ts'
import type {
  BoardKey,
  IsoTime,
  Licence,
  RequestKind,
  RequestStatus,
} from '../../protocol/index.ts'
import { BOARD, LICENCES, REQUEST_KINDS, STATUSES } from './boards.ts'

/** What a thread's opening and a reply have in common. */
interface Written {
  id: string
  body: string
  /** Null once the account is deleted. */
  authorId: string | null
  /** The name under which it was posted. */
  author: string
  createdAt: IsoTime
  /** Gone for everybody but staff. */
  hidden: boolean
  editedAt?: IsoTime
  /** Staff who changed somebody else's words. */
  editedBy?: string
  /** Its author took it down. It stays hidden here, because a report may still need it. */
  withdrawn?: boolean
}

export type Reply = Readonly<Written>

export type ShopRequest = Readonly<{
  kind: RequestKind
  licence: Licence
  link: string
  status: RequestStatus
  staffNote: string
  /** Account ids, each once. They never leave the server. */
  votes: readonly string[]
  decidedBy?: string
  decidedAt?: IsoTime
}>

export type Thread = Readonly<
  Written & {
    board: BoardKey
    title: string
    /** Of the newest reply, or its own. */
    lastAt: IsoTime
    pinned: boolean
    locked: boolean
    archived: boolean
    replies: readonly Reply[]
    /** On the board for requests, and nowhere else. */
    request?: ShopRequest
  }
>

export type Picture = Readonly<{ file: string; type: string; at: IsoTime }>

export type ForumProfile = Readonly<{
  status: string
  avatar: Picture | null
  banner: Picture | null
}>

const keyOf =
  <Key extends string>(table: Readonly<Record<Key, string>>): Guard<Key> =>
  (value): value is Key =>
    isText(value) && own(table, value) !== undefined

export const isKind = keyOf(REQUEST_KINDS)
export const isLicence = keyOf(LICENCES)
export const isStatus = keyOf(STATUSES)
const isBoardKey = (value: unknown): value is BoardKey => BOARD.has(value)

const written = {
  id: isText,
  body: isText,
  authorId: orNull(isText),
  author: isText,
  createdAt: isText,
  hidden: isFlag,
}
const later = { editedAt: isText, editedBy: isText, withdrawn: isFlag }

const isRequest = shape<ShopRequest>(
  {
    kind: isKind,
    licence: isLicence,
    link: isText,
    status: isStatus,
    staffNote: isText,
    votes: listOf(isText),
  },
  { decidedBy: isText, decidedAt: isText },
)

const isThread = shape<Thread>(
  {
    ...written,
    board: isBoardKey,
    title: isText,
    lastAt: isText,
    pinned: isFlag,
    locked: isFlag,
    archived: isFlag,
    replies: listOf(shape<Reply>(written, later)),
  },
  { ...later, request: isRequest },
)

const isPicture = shape<Picture>({ file: isText, type: isText, at: isText })
const isProfile = shape<ForumProfile>({
  status: isText,
  avatar: orNull(isPicture),
  banner: orNull(isPicture),
})

export function readThreads(held: unknown) {
  const entries = list(held).map((entry, place): [string, unknown] => {
    // Older threads don't say whether they are archived.
    const thread = { archived: false, ...record(entry) }
    return [text(record(entry).id) || `${place}`, thread]
  })
  return sorted(entries, isThread)
}

export function readProfiles(held: unknown) {
  return sorted(Object.entries(record(held)), isProfile)
}
