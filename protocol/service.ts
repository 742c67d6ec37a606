// Every address of the public service and of the system editor that speaks JSON: what a page sends to it and what it
// is answered. Route, page and test take their types from here; the server still reads every body as if a stranger
// wrote it.
import type { AccountPosts, AccountReads, CloudPosts, CloudReads } from './accounts.ts'
import type { DeskPosts, DeskReads } from './admin.ts'
import type { Nothing, Refusal, Route } from './basics.ts'
import type { EditorPosts, EditorReads } from './editor.ts'
import type { ForumPosts, ForumReads } from './forum.ts'
import type { ShopPosts, ShopReads } from './shop.ts'

/** What a refusal may carry beside its sentence. The status is for the wire and never in the body. */
export interface ServiceRefusal extends Refusal {
  status?: number
  /** One entry for each refused field of a form. */
  fields?: Record<string, string | string[]>
  /** The bot check must be done again. */
  captcha?: true
  suspended?: true
  /** Who is signed in here, and would be signed out. */
  signsOut?: string
  /** Whether there is anything to sign in to. */
  accountsOn?: boolean
  /** A membership would allow it. */
  upgrade?: true
  full?: true
  /** When it will be allowed again. */
  nextAt?: string | null
  /** Nothing can be paid for without a postal address. */
  needsAddress?: true
}

/** Addresses that are sent a body. A room with many brings a file of its own, which joins here. */
export interface ServicePosts
  extends AccountPosts,
    CloudPosts,
    ShopPosts,
    ForumPosts,
    DeskPosts,
    EditorPosts {
  '/api/support': Route<
    { subject?: string; body: string; email?: string; url?: string },
    { ok: true; id: string }
  >
  /** Takes the link to a Discord account away, and with it the roles that it brought there. */
  '/api/discord/unlink': Route<Nothing, { ok: true }>
}

/** Addresses that are only read. */
export interface ServiceReads
  extends AccountReads,
    CloudReads,
    ShopReads,
    ForumReads,
    DeskReads,
    EditorReads {
  '/api/version': UpdateAnswer
}

interface OfferedFile {
  name: string
  bytes: number
  url: string
  /** Of the whole file, in lower-case hexadecimal digits. */
  sha256: string
}

/** The newest version, and how the computer that asks can get it: by an installer, by an update, or by either. */
export interface UpdateAnswer extends Partial<OfferedFile> {
  latest: string | null
  payload?: OfferedFile & { version: string; shell: string }
}

export type PostAddress = keyof ServicePosts
export type ReadAddress = keyof ServiceReads
export type Sent<Address extends PostAddress> = ServicePosts[Address]['sent']
export type Answered<Address extends PostAddress> = ServicePosts[Address]['answered']
