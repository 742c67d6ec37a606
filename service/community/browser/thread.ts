// One thread with all of its posts.

import { counted } from '../../../ground/browser/counted.ts'
import { ago } from '../../../ground/browser/dates.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { read } from '../../../ground/browser/requests.ts'
import type { ThreadView } from '../../../protocol/forum.ts'
import type { ServiceRefusal } from '../../../protocol/service.ts'
import { author } from './author.ts'
import { chip, requestChips, titleOf } from './facts.ts'
import { strangersLink } from './forum-text.ts'
import { type Forum, places } from './page.ts'
import { postBox } from './post.ts'
import { replyForm } from './reply-form.ts'
import { sign } from './sign.ts'
import { staffBox } from './team-tools.ts'
import { signInLink } from './top.ts'
import { voteBox } from './vote-box.ts'

export async function thread(forum: Forum, id: string): Promise<Child[] | ServiceRefusal> {
  const thread = await read('/api/community/thread/:id', { id })
  if ('error' in thread) return thread
  const { replies, request } = thread
  return [
    backLink(thread, forum),
    head(thread, forum),
    request?.link &&
      make('p', { class: 'inline asked-link' }, 'Link: ', strangersLink(request.link)),
    request?.staffNote &&
      make('p', { class: 'callout' }, make('b', {}, 'From the team: '), request.staffNote),
    postBox({ ...thread, replyId: null }, forum),
    forum.info.staff && staffBox(thread, forum),
    make(
      'h2',
      { class: 'replies' },
      replies.length > 0 ? counted(replies.length, 'reply', 'replies') : 'No replies yet',
    ),
    ...replies.map((reply) =>
      reply.removed
        ? make('p', { class: 'post gone', 'data-id': reply.id }, 'This reply was removed.')
        : postBox({ ...reply, id, replyId: reply.id }, forum),
    ),
    foot(thread, forum),
  ]
}

function backLink({ board: key }: ThreadView, { info }: Forum): HTMLElement {
  const board = info.boards.find((each) => each.key === key)
  const words = board ? [sign(board.emoji), ` ${board.name}`] : ['Board']
  return make('a', { class: 'back', href: places.board(board?.slug ?? key) }, '← ', ...words)
}

function head(thread: ThreadView, { info }: Forum): HTMLElement {
  const { id, request, createdAt } = thread
  return make(
    'header',
    { class: 'thread-head' },
    request && voteBox(id, request, info),
    make('h1', {}, ...titleOf(thread)),
    request && make('div', { class: 'facts' }, ...requestChips(request), chip(request.licenceName)),
    make(
      'div',
      { class: 'facts' },
      author(thread.author),
      make('span', { class: 'after' }, ago(createdAt)),
    ),
  )
}

function foot({ id, locked }: ThreadView, forum: Forum): HTMLElement {
  if (locked) return make('p', { class: 'muted' }, sign('🔒'), ' This thread is locked.')
  return forum.info.signedIn
    ? replyForm(id, forum)
    : make('p', { class: 'muted' }, signInLink(), ' to reply.')
}
