import type { Author, IsoTime } from '../../../protocol/index.ts'

/** A thread's opening or a reply, as its reader gets it. */
export interface ShownPost {
  /** Of the thread. */
  id: string
  /** Null for the thread's opening, which alone has a title. */
  replyId: string | null
  title?: string
  body: string
  author: Author
  createdAt: IsoTime
  editedAt: IsoTime | null
  hidden: boolean
  mine: boolean
}
