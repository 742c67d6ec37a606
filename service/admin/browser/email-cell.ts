import { button } from '../../../ground/browser/button.ts'
import { type Child, make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { DeskAccount } from '../../../protocol/admin.ts'
import type { Desk } from './desk.ts'
import { say } from './tell.ts'

/** The whole address is asked for each time it is shown, so that the log tells who has seen it. */
export function emailCell(
  { id, email, emailVerified }: DeskAccount,
  { summary }: Desk,
): HTMLTableCellElement {
  const address = make('span', { class: 'mono' }, email)
  async function press(): Promise<void> {
    if (address.textContent !== email) return show(email, 'Show')
    const answer = await post('/admin/api/account/email', { id })
    if ('error' in answer) say(answer.error, 'bad')
    else show(answer.email, 'Hide')
  }
  function show(text: string, next: string): void {
    address.textContent = text
    toggle.textContent = next
  }
  const hint = 'Show the whole address (this is written in the audit log)'
  const toggle = button('quiet', 'Show', press, hint)
  const children: Child[] = [address, ' ', summary.can.email && toggle, ' ']
  return make('td', {}, ...children, confirmed(emailVerified))
}

const confirmed = (yes: boolean) =>
  make('span', { class: 'mark', 'data-look': yes && 'good' }, yes ? 'confirmed' : 'unconfirmed')
