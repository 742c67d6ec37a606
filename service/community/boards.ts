// The forum's fixed tables: its boards, what a shop request may say of itself, and how long texts may be.
import type {
  Board,
  BoardKey,
  ForumLimits,
  Licence,
  RequestKind,
  RequestStatus,
} from '../../protocol/index.ts'

/** Published addresses stay: a slug never changes. */
function board(
  key: BoardKey,
  name: string,
  emoji: string,
  what: string,
  more: Partial<Board> = {},
): Board {
  return { key, slug: key, name, emoji, what, staffOnly: false, requests: false, ...more }
}

/** In the order in which they are listed. */
export const BOARDS: readonly Board[] = [
  board(
    'announcements',
    'Announcements',
    '📣',
    'News from the team. Only staff start threads here; everybody can reply.',
    { staffOnly: true },
  ),
  board('general', 'General', '💬', 'Anything Quorvell, or tabletop in general.'),
  board('lfg', 'Looking for a group', '🎲', 'Find players, find a GM, find a table.', {
    slug: 'looking-for-group',
  }),
  board('help', 'Help & questions', '🧭', 'How do I…? Something not working? Ask here.'),
  board(
    'homebrew',
    'Homebrew & game systems',
    '🛠️',
    'Share and talk about the game systems and content you make.',
  ),
  board(
    'requests',
    'Shop requests',
    '💡',
    'Ask for a book, set or module to be added to the shop. Vote for the ones you want.',
    { slug: 'shop-requests', requests: true },
  ),
]

export const BOARD: ReadonlyMap<unknown, Board> = new Map(BOARDS.map((each) => [each.key, each]))

export const REQUEST_KINDS: Readonly<Record<RequestKind, string>> = {
  book: 'Book',
  set: 'Set',
  module: 'Module / adventure',
  system: 'Game system',
  maps: 'Maps',
  tokens: 'Tokens & art',
  other: 'Something else',
}

/** Who holds the rights to what is asked for. */
export const LICENCES: Readonly<Record<Licence, string>> = {
  mine: 'I made it, and I’d like to offer it',
  open: 'It’s openly licensed (CC-BY, ORC, OGL…)',
  publisher: 'It’s a published product — you’d need to ask the publisher',
}

export const STATUSES: Readonly<Record<RequestStatus, string>> = {
  open: 'Open for votes',
  reviewing: 'Being looked at',
  accepted: 'Accepted — on its way',
  added: 'In the shop',
  declined: 'Declined',
}

/** In UTF-16 code units, after cleaning. */
export const LIMITS: Readonly<ForumLimits> = {
  title: 120,
  body: 8000,
  reply: 4000,
  link: 300,
  note: 600,
  status: 80,
}

export const MAX_THREADS = 5000
/** In one thread. */
export const MAX_REPLIES = 500
