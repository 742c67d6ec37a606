// What search engines and link previews read of the forum's one page, at each of its many addresses.
import { cutText } from '../../engine/character/text.ts'
import { CANONICAL } from '../../ground/hosts/hosts.ts'
import type { Board } from '../../protocol/index.ts'
import { linkFinder } from './links.ts'
import type { Thread } from './records.ts'

/** What an address names; without either it is the list of boards. */
export interface Where {
  board?: Pick<Board, 'name' | 'slug' | 'what'> | null
  thread?: Pick<Thread, 'id' | 'title' | 'body' | 'hidden'>
}

export interface PageHead {
  title: string
  /** The page's one address, whichever name it was asked under. */
  canonical: string
  description: string
  noindex?: boolean
}

const FORUMS_ARE =
  'Find a group, get help, share homebrew, and vote on what gets added to the Quorvell shop next.'

const FORUMS = 'Forums — Quorvell'
const MAX_SUMMARY = 155
/** A summary that would get shorter than this is cut within a word. */
const MIN_SUMMARY = 100

export function meta({ board, thread }: Where = {}): PageHead {
  if (thread) {
    const canonical = `${CANONICAL}/community/t/${thread.id}`
    // Nothing of what the team took away stands in a search result.
    if (thread.hidden) return { title: FORUMS, description: FORUMS_ARE, canonical, noindex: true }
    const title = `${thread.title} — Quorvell forums`
    return { title, description: summarise(thread) || FORUMS_ARE, canonical }
  }
  if (board) {
    const canonical = `${CANONICAL}/community/${board.slug}`
    return { title: `${board.name} — Quorvell forums`, description: board.what, canonical }
  }
  return { title: FORUMS, description: FORUMS_ARE, canonical: `${CANONICAL}/community` }
}

/** A thread's opening as one line of plain text. */
export function summarise({ body }: { body?: string }): string {
  const plain = withoutLinks(body ?? '')
    .replace(/[*`>#_]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  if (plain.length <= MAX_SUMMARY) return plain
  const start = cutText(plain, MAX_SUMMARY)
  const space = start.lastIndexOf(' ')
  return `${(space > MIN_SUMMARY ? start.slice(0, space) : start).trimEnd()}…`
}

/** Each link by its words alone. */
function withoutLinks(text: string): string {
  const linkAt = linkFinder(text)
  let plain = ''
  let done = 0
  for (
    let open = text.indexOf('[');
    open >= 0;
    open = text.indexOf('[', Math.max(done, open + 1))
  ) {
    const link = linkAt(open)
    if (!link) continue
    plain += text.slice(done, open) + link.words
    done = link.end
  }
  return plain + text.slice(done)
}
