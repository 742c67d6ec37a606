import { button } from '../../../ground/browser/button.ts'
import { openDialog } from '../../../ground/browser/dialog.ts'
import { make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { type ForumPicture, MAX_TAKE_DOWN_REASON } from '../../../protocol/forum.ts'
import { form } from './forms.ts'

const WHY = 'Why? They read this in an email.'

/** For the team: what somebody shows of themselves goes, and they are told. */
export function takeDownButton(
  username: string,
  which: ForumPicture,
  redraw: () => Promise<void>,
): HTMLButtonElement {
  const noun = which === 'avatar' ? 'picture' : 'banner'
  return button('quiet', `Take down the ${noun}`, () => {
    const reason = make('textarea', {
      class: 'input',
      maxlength: MAX_TAKE_DOWN_REASON,
      placeholder: WHY,
      'aria-label': WHY,
    })
    const dialog = openDialog(
      `Take down ${username}’s ${noun}?`,
      form(
        {
          words: 'Take it down',
          more: button('plain', 'Cancel', () => dialog.close()),
          async send() {
            const typed = { username, which, reason: reason.value }
            const answer = await post('/api/community/take-down', typed)
            if ('error' in answer) return answer
            dialog.close()
            await redraw()
          },
        },
        reason,
      ),
    )
    reason.focus()
  })
}
