// A number of days, weeks, months or years, or no end at all. What comes of it is shown as a date.

import { choice } from '../../../ground/browser/choice.ts'
import { make } from '../../../ground/browser/elements.ts'
import { parseLength } from '../../payments/length.ts'

const UNITS = { d: 'Days', w: 'Weeks', m: 'Months', y: 'Years' } as const
const LONG_DATE = new Intl.DateTimeFormat(undefined, { dateStyle: 'full' })

export interface Beginning {
  amount: string
  unit: keyof typeof UNITS
  /** What no end is called. */
  forever: string
}

/** Tells at every change whether it can be confirmed. */
export function howLong({ amount, unit, forever }: Beginning, allow: (ready: boolean) => void) {
  const count = make('input', {
    class: 'input',
    inputmode: 'numeric',
    maxlength: 4,
    value: amount,
    'aria-label': 'How many',
  })
  const units = choice(UNITS, { chosen: unit }).select
  units.ariaLabel = 'Days, weeks, months or years'
  const endless = make('input', { type: 'checkbox' })
  const outcome = make('p', { class: 'outcome', role: 'status' })

  /** "3m", or empty for no end. */
  const length = () => (endless.checked ? '' : `${Number(count.value)}${units.value}`)

  function check(): void {
    const digits = count.value.replace(/\D/g, '')
    if (digits !== count.value) count.value = digits
    count.disabled = units.disabled = endless.checked
    const read = parseLength(length())
    allow(!('error' in read))
    if ('error' in read) outcome.textContent = 'Type how many.'
    else if (!read.until) outcome.textContent = 'No end date.'
    else outcome.textContent = `Ends on ${LONG_DATE.format(new Date(read.until))}.`
  }

  check()
  const element = make(
    'div',
    { class: 'how-long', input: check },
    count,
    units,
    make('label', { class: 'tick' }, endless, make('span', {}, forever)),
    outcome,
  )
  return { element, length, focus: () => count.select() }
}
