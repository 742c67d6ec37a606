import { button } from '../../../ground/browser/button.ts'
import { make } from '../../../ground/browser/elements.ts'
import { post as send } from '../../../ground/browser/requests.ts'
import { said, say } from '../../../ground/browser/say.ts'
import { MAX_REPORT_REASON } from '../../../protocol/forum.ts'
import { form } from './forms.ts'
import type { ShownPost } from './shown-post.ts'

const MAX_WORDS = 400

const ASKING = 'What’s wrong with it? Only the team sees this.'
const THANKS = 'Thanks — the team will look at it. Nobody is told who reported it.'

/** Under a post, once at a time. */
export function openReport({ id, replyId }: ShownPost, place: HTMLElement): void {
  if (place.querySelector('.report')) return
  const opener = document.activeElement
  const goBack = () => opener instanceof HTMLElement && opener.focus({ preventScroll: true })
  const words = make('textarea', {
    class: 'input',
    maxlength: MAX_WORDS,
    placeholder: ASKING,
    'aria-label': ASKING,
  })
  const report = form(
    {
      words: 'Send report',
      look: 'plain',
      more: button('quiet', 'Cancel', () => {
        report.remove()
        goBack()
      }),
      async send() {
        const detail = words.value
        // The whole text goes along as `detail`.
        const reason = detail.slice(0, MAX_REPORT_REASON)
        const answer = await send('/api/community/report', { id, replyId, reason, detail })
        if ('error' in answer) return answer
        const thanks = said()
        report.replaceWith(thanks)
        say(thanks, THANKS, 'good')
        goBack()
      },
    },
    words,
  )
  report.classList.add('report')
  place.append(report)
  words.focus()
}
