// A thread's opening or a reply: who wrote it, what they wrote, and what the reader may do with it.

import { button } from '../../../ground/browser/button.ts'
import { ago } from '../../../ground/browser/dates.ts'
import { ask } from '../../../ground/browser/dialog.ts'
import { make } from '../../../ground/browser/elements.ts'
import { post as send } from '../../../ground/browser/requests.ts'
import { toast } from '../../../ground/browser/toast.ts'
import { authorColumn } from './author-column.ts'
import { editForm } from './edit-form.ts'
import { render } from './forum-text.ts'
import { type Forum, view } from './page.ts'
import { openReport } from './report-form.ts'
import type { ShownPost } from './shown-post.ts'

export function postBox(post: ShownPost, forum: Forum): HTMLElement {
  const { id, replyId, body, author, createdAt, editedAt, hidden } = post
  // Whoever is changing it keeps their words while the thread is drawn anew around them.
  const edited = view.querySelector<HTMLElement>(`.post[data-id="${replyId ?? id}"]:has(.edit)`)
  if (edited) return edited
  const text = render(body)
  const when = make(
    'p',
    { class: 'when' },
    make('time', { datetime: createdAt }, ago(createdAt)),
    editedAt && ' · edited',
    hidden && ' · removed',
  )
  const words = make('div', { class: 'words' }, when, text)
  const tools = toolsOf(post, forum, {
    edit() {
      const form = editForm(post, forum, () => {
        form.replaceWith(text)
        tools.hidden = false
        tools.querySelector('button')?.focus()
      })
      tools.hidden = true
      text.replaceWith(form)
      form.querySelector('textarea')?.focus()
    },
    report: () => openReport(post, words),
  })
  return make(
    'article',
    { class: 'post', 'data-id': replyId ?? id, 'data-hidden': hidden },
    tools.childElementCount > 0 && tools,
    authorColumn(author, forum.redraw),
    words,
  )
}

function toolsOf(
  { id, replyId, mine, hidden }: ShownPost,
  { info, redraw }: Forum,
  { edit, report }: { edit: () => void; report: () => void },
): HTMLElement {
  async function takeDown(): Promise<void> {
    const sure = await ask({
      title: 'Take this post down?',
      text: 'It stops being shown. The team can still see it.',
      action: 'Take it down',
      danger: true,
    })
    if (!sure) return
    const answer = await send('/api/community/withdraw', { id, replyId })
    if ('error' in answer) toast(answer.error)
    await redraw()
  }

  async function remove(): Promise<void> {
    const sure = await ask({
      title: 'Remove this post?',
      text: 'It stays readable to the team and can be restored — a report may need it.',
      action: 'Remove it',
      danger: true,
    })
    if (sure) await setHidden(true)
  }

  async function setHidden(hide: boolean): Promise<void> {
    const answer = await send('/api/community/moderate', { id, replyId, hidden: hide })
    if ('error' in answer) toast(answer.error)
    await redraw()
  }

  const { signedIn, staff } = info
  return make(
    'div',
    { class: 'tools', 'data-id': `tools of ${replyId ?? id}` },
    signedIn && (mine || staff) && !hidden && button('quiet', 'Edit', edit),
    signedIn && mine && !hidden && button('quiet', 'Take it down', takeDown),
    signedIn && !mine && button('quiet', 'Report', report),
    staff && !hidden && button('quiet', 'Remove', remove),
    staff && hidden && button('quiet', 'Restore', () => setHidden(false)),
  )
}
