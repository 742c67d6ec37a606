import { make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { editor } from './editor.ts'
import { form } from './forms.ts'
import type { Forum } from './page.ts'

let made: HTMLFormElement | undefined

/** There is one for the whole visit, so that a half-written reply stays when the thread is drawn anew. */
export function replyForm(id: string, forum: Forum): HTMLFormElement {
  if (made) return made
  const reply = make('textarea', {
    maxlength: forum.info.limits.reply,
    placeholder: 'Write a reply…',
    'aria-label': 'Your reply',
  })
  async function send() {
    const answer = await post('/api/community/reply', { id, body: reply.value })
    if ('error' in answer) return answer
    // It can't be sent twice, whether or not the thread can be drawn with it now.
    reply.value = ''
    made = undefined
    await forum.refresh()
    await forum.redraw()
  }
  made = form({ words: 'Reply', send }, editor(reply))
  made.dataset.id = 'reply'
  return made
}
