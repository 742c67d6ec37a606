// One question before something is given, or ended: for how long, and why.
import { button } from '../../../ground/browser/button.ts'
import { openDialog } from '../../../ground/browser/dialog.ts'
import { make } from '../../../ground/browser/elements.ts'
import { field } from '../../../ground/browser/field.ts'
import { MAX_STAFF_REASON } from '../../../protocol/admin.ts'
import { type Beginning, howLong } from './how-long.ts'

interface Question extends Partial<Beginning> {
  heading: string
  /** What the button that confirms is called. */
  action?: string
  explain?: string
  /** What the reason is called; without it none is asked for. */
  reason?: string
  /** Whether it lasts for some time at all. */
  timed?: boolean
  /** It ends something for somebody. */
  stop?: boolean
}

export interface Length {
  /** "3m", or empty for no end. */
  length: string
  reason: string
}

/** Null when it was cancelled. */
export const askLength = (question: Question): Promise<Length | null> =>
  new Promise((answer) => open(question, answer))

function open(question: Question, answer: (length: Length | null) => void): void {
  const { heading, action = 'Give', explain, reason, timed = true, stop = false } = question
  const { amount = '1', unit = 'm', forever = 'For good (it never runs out)' } = question
  const go = make('button', { class: 'button', 'data-look': stop ? 'danger' : 'main' }, action)
  const time = timed
    ? howLong({ amount, unit, forever }, (ready) => {
        go.disabled = !ready
      })
    : null
  const why = make('input', {
    class: 'input',
    maxlength: MAX_STAFF_REASON,
    placeholder: 'Optional',
  })

  function finish(given: Length | null): void {
    // Closing gives the focus back to whatever asked.
    dialog.close()
    dialog.remove()
    answer(given)
  }
  function submit(event: Event): void {
    event.preventDefault()
    finish({ length: time?.length() ?? '', reason: why.value.trim() })
  }
  const dialog = openDialog(
    heading,
    make(
      'form',
      { submit },
      explain && make('p', { class: 'note' }, explain),
      time?.element,
      reason && field(reason, why),
      make(
        'div',
        { class: 'answers' },
        button('quiet', 'Cancel', () => finish(null)),
        go,
      ),
    ),
  )
  dialog.addEventListener('close', () => answer(null))
  dialog.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') finish(null)
    // A key that is held since before the question must not answer it.
    else if (event.key !== 'Enter' || !(event.repeat || isTick(event.target))) return
    event.preventDefault()
  })
  if (time) time.focus()
  else (reason ? why : go).focus()
}

const isTick = (target: EventTarget | null) =>
  target instanceof HTMLInputElement && target.type === 'checkbox'
