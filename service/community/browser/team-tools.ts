import { button } from '../../../ground/browser/button.ts'
import { choice } from '../../../ground/browser/choice.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { toast } from '../../../ground/browser/toast.ts'
import type { ThreadView } from '../../../protocol/forum.ts'
import { form } from './forms.ts'
import type { Forum } from './page.ts'
import { sign } from './sign.ts'

/** What a thread may be, with the words that make it so and those that end it. */
const STATES = [
  ['pinned', 'Pin', 'Unpin'],
  ['locked', 'Close', 'Unlock'],
  ['archived', 'Archive', 'Unarchive'],
  ['hidden', 'Hide', 'Unhide'],
] as const

export function staffBox(thread: ThreadView, forum: Forum): HTMLElement {
  const { id } = thread
  const buttons = STATES.map(([state, start, end]) =>
    button('quiet', thread[state] ? end : start, async () => {
      const answer = await post('/api/community/moderate', { id, [state]: !thread[state] })
      if ('error' in answer) toast(answer.error)
      await forum.redraw()
    }),
  )
  return make(
    'section',
    { class: 'team-tools', 'data-id': 'team tools' },
    make('h2', {}, sign('🛡️'), ' Team tools'),
    make('div', { class: 'buttons' }, ...buttons),
    requestForm(thread, forum),
  )
}

function requestForm({ id, request }: ThreadView, { info, redraw }: Forum): Child {
  if (!request) return null
  const status = choice(info.statuses, { chosen: request.status })
  status.select.ariaLabel = 'Status'
  const placeholder = 'A note everybody sees — why, or what happens next.'
  const note = make(
    'textarea',
    { class: 'input', maxlength: info.limits.note, placeholder, 'aria-label': placeholder },
    request.staffNote,
  )
  return form(
    {
      words: 'Answer the request',
      look: 'plain',
      async send() {
        const chosen = status.chosen() ?? request.status
        const typed = { id, status: chosen, staffNote: note.value }
        const answer = await post('/api/community/moderate', typed)
        if ('error' in answer) return answer
        await redraw()
      },
    },
    status.select,
    note,
  )
}
