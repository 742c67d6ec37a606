// One board and its threads.

import { button } from '../../../ground/browser/button.ts'
import { counted } from '../../../ground/browser/counted.ts'
import { ago } from '../../../ground/browser/dates.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { leadingBack } from '../../../ground/browser/leading-back.ts'
import { read } from '../../../ground/browser/requests.ts'
import type { Board, ThreadSort, ThreadSummary } from '../../../protocol/forum.ts'
import type { ServiceRefusal } from '../../../protocol/service.ts'
import { author } from './author.ts'
import { chip, requestChips, titleOf } from './facts.ts'
import { newThread } from './new-thread.ts'
import { type Forum, PLAY, places } from './page.ts'
import { sign } from './sign.ts'
import { voteBox } from './vote-box.ts'

const RECENT: [ThreadSort, string] = ['recent', 'Active']
const NEW: [ThreadSort, string] = ['new', 'Newest']
const TOP: [ThreadSort, string] = ['top', 'Most votes']

const PROMISE =
  'We only ever add things their owners have agreed to, or that are openly licensed. The most-voted requests are the ones we look at first.'

export async function board(
  { info }: Forum,
  { key, slug }: Board,
  sorting: string | null,
): Promise<Child[] | ServiceRefusal> {
  const answer = await read('/api/community/board/:key', {
    key,
    ...(sorting !== null && { sort: sorting }),
  })
  if ('error' in answer) return answer
  const { board, sort, threads } = answer
  const form = make('div', { class: 'new-thread' })
  const tabs = (board.requests ? [TOP, NEW, RECENT] : [RECENT, NEW]).map(([order, words]) => {
    const isChosen = order === sort
    const open = () => location.assign(places.board(slug, order))
    const tab = button(isChosen ? 'plain' : 'quiet', words, open)
    tab.ariaPressed = String(isChosen)
    return tab
  })
  const nothing = board.requests
    ? 'No requests yet. Be the first.'
    : 'Nothing here yet. Start something.'
  return [
    make('a', { class: 'back', href: places.home }, '← All boards'),
    make(
      'div',
      { class: 'page-head' },
      make('h1', {}, sign(board.emoji), ` ${board.name}`),
      make('p', { class: 'lede' }, board.what),
    ),
    make('div', { class: 'bar' }, ...tabs, startButton(board, info, form)),
    board.requests && make('p', { class: 'small promise' }, PROMISE),
    threads.length > 0
      ? make('ul', { class: 'list' }, ...threads.map((thread) => row(thread, info)))
      : make('p', { class: 'muted' }, nothing),
    form,
  ]
}

function startButton(board: Board, info: Forum['info'], place: HTMLElement): Child {
  if (board.staffOnly && !info.staff) return null
  const words = board.requests ? '+ Ask for something' : '+ New thread'
  if (!info.signedIn) {
    const signUp = () => location.assign(leadingBack(`${PLAY}/sign-up`))
    return button('main', words, signUp, 'Posting needs a free account — it takes a moment')
  }
  const start = button('main', words, () => {
    start.disabled = true
    place.append(newThread(board, info))
    // It stands under what may be two hundred threads.
    place.querySelector('input')?.focus()
  })
  return start
}

function row(thread: ThreadSummary, info: Forum['info']): HTMLElement {
  const { id, request, hidden, lastAt, replies } = thread
  const last = `${ago(lastAt)} · ${counted(replies, 'reply', 'replies')}`
  return make(
    'li',
    {},
    request && voteBox(id, request, info),
    make(
      'div',
      {},
      make('a', { class: 'title', href: places.thread(id) }, ...titleOf(thread)),
      make(
        'div',
        { class: 'facts' },
        ...(request ? requestChips(request) : []),
        hidden && chip('Hidden', 'bad'),
        author(thread.author),
        make('span', { class: 'after' }, last),
      ),
    ),
  )
}
