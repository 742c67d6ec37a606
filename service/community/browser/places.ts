// Every board and every thread has an address of its own. Under the names that the forum once had, they stood without
// the /community in front.
import type { Board, ForumFront } from '../../../protocol/forum.ts'

export type Place = { thread: string } | { board: Board; sort: string | null } | null

type Boards = ForumFront['boards']

export function placesUnder(base: string) {
  return {
    home: `${base}/`,
    thread: (id: string) => `${base}/t/${encodeURIComponent(id)}`,
    board(slug: string, sort?: string) {
      return `${base}/${encodeURIComponent(slug)}${sort ? `?sort=${encodeURIComponent(sort)}` : ''}`
    },
    /** What an address names; null is the list of boards. */
    at({ pathname, search }: Pick<Location, 'pathname' | 'search'>, boards: Boards): Place {
      const [first, second] = pathname.slice(base.length).split('/').filter(Boolean)
      if (first === 't' && second) return { thread: decoded(second) }
      const board = boards.find(({ slug }) => slug === first)
      return board ? { board, sort: new URLSearchParams(search).get('sort') } : null
    },
    /** Where the first links that were ever shared lead now: "#/t/" and a thread, "#/b/" and a board's key. */
    since(hash: string, boards: Boards): string | null {
      const [, kind, segment = ''] = /^#\/([bt])\/([^/]+)$/.exec(hash) ?? []
      const name = decoded(segment)
      if (!kind) return null
      return kind === 't' ? this.thread(name) : this.board(slugOf(name, boards))
    },
  }
}

export const slugOf = (key: string, boards: Boards) =>
  boards.find((board) => board.key === key)?.slug ?? key

/** An address is whatever somebody typed. */
function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}
