import type { ThreadView } from '../../../protocol/forum.ts'

type Shared = 'id' | 'body' | 'author' | 'createdAt' | 'editedAt' | 'hidden' | 'mine'

/** A thread's opening or a reply, as its reader gets it. `id` is the thread's. */
export interface ShownPost extends Pick<ThreadView, Shared> {
  /** Null for the thread's opening, which alone has a title. */
  replyId: string | null
  title?: string
}
