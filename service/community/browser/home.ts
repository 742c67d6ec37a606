import { counted } from '../../../ground/browser/counted.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import type { ForumFront } from '../../../protocol/forum.ts'
import { type Forum, places } from './page.ts'
import { profileCard } from './profile-card.ts'
import { sign } from './sign.ts'

export function home({ info }: Forum): Child[] {
  return [
    make(
      'div',
      { class: 'page-head' },
      make('h1', {}, 'Forums'),
      make('p', { class: 'lede' }, 'Talk, find a table, and tell us what to add next.'),
    ),
    info.me && profileCard(info.me, info.limits),
    make('ul', { class: 'list' }, ...info.boards.map((board) => make('li', {}, boardLink(board)))),
  ]
}

function boardLink(board: ForumFront['boards'][number]): HTMLElement {
  const { slug, emoji, name, what, requests, threads, latest } = board
  const facts = counted(threads, requests ? 'request' : 'thread')
  return make(
    'a',
    { class: 'board', href: places.board(slug) },
    make('span', { class: 'tile' }, sign(emoji)),
    make(
      'div',
      {},
      make('h2', { class: 'title' }, name),
      make('p', {}, what),
      make('p', { class: 'small' }, facts, latest && ` · latest: ${latest.title}`),
    ),
  )
}
