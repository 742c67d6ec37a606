import { button } from '../../../ground/browser/button.ts'
import { make } from '../../../ground/browser/elements.ts'
import { post as send } from '../../../ground/browser/requests.ts'
import { editor } from './editor.ts'
import { form } from './forms.ts'
import type { Forum } from './page.ts'
import type { ShownPost } from './shown-post.ts'

/** Stands in the place of a post's words while they are changed. */
export function editForm(
  { id, replyId, title, body }: ShownPost,
  { info, redraw }: Forum,
  cancel: () => void,
): HTMLFormElement {
  const { limits } = info
  const typedTitle =
    title !== undefined &&
    make('input', { class: 'input', maxlength: limits.title, value: title, 'aria-label': 'Title' })
  const area = make(
    'textarea',
    { maxlength: replyId ? limits.reply : limits.body, 'aria-label': 'Your post' },
    body,
  )
  const edit = form(
    {
      words: 'Save',
      look: 'plain',
      more: button('quiet', 'Cancel', cancel),
      async send() {
        const answer = await send('/api/community/edit', {
          id,
          replyId,
          body: area.value,
          ...(typedTitle && { title: typedTitle.value }),
        })
        if ('error' in answer) return answer
        edit.classList.remove('edit')
        await redraw()
      },
    },
    typedTitle,
    editor(area),
  )
  edit.classList.add('edit')
  return edit
}
