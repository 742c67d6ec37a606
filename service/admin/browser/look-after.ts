// What can be done for one account, or against it.

import { button } from '../../../ground/browser/button.ts'
import { dateOf } from '../../../ground/browser/dates.ts'
import { make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { DeskAccount } from '../../../protocol/admin.ts'
import { editItems } from './account-cards.ts'
import { askLength } from './ask-length.ts'
import type { Desk } from './desk.ts'
import { say } from './tell.ts'

export function lookAfter(account: DeskAccount, desk: Desk): HTMLTableCellElement {
  const { can, shopItems } = desk.summary
  return make(
    'td',
    {},
    can.reset && resetButton(account),
    can.moderate && !account.owner && suspendButton(account, desk),
    can.shop && shopItems.length > 0 && itemsButton(account, desk),
    owned(account),
    membership(account),
  )
}

function resetButton({ id, username }: DeskAccount): HTMLButtonElement {
  async function send(): Promise<void> {
    if (!confirm(`Email ${username} a link to set a new password?`)) return
    const answer = await post('/admin/api/account/reset', { id })
    if ('error' in answer) say(answer.error, 'bad')
    else say(`Sent to ${answer.sentTo}. The link works once, for an hour.`)
  }
  const hint = 'Emails THEM a link to choose a new password. Nobody here sees or sets it.'
  return button('quiet', 'Send reset link', send, hint)
}

function suspendButton({ id, username, suspended }: DeskAccount, desk: Desk): HTMLButtonElement {
  async function moderate(
    deed: { action: 'lift' } | { action: 'suspend'; length: string; reason: string },
    done: string,
  ): Promise<void> {
    const answer = await post('/admin/api/account/moderate', { id, ...deed })
    if ('error' in answer) say(answer.error, 'bad')
    else say(done)
    await desk.refresh()
  }
  async function suspend(): Promise<void> {
    const answer = await askLength({
      heading: `Suspend ${username}`,
      action: 'Suspend',
      forever: 'Until lifted (no end date)',
      amount: '7',
      unit: 'd',
      reason: 'Reason (they see this when they try to sign in)',
      stop: true,
    })
    if (!answer) return
    const done = `${username} is suspended and has been signed out everywhere.`
    // They read another sentence after it.
    const reason = answer.reason.replace(/[^.!?…]$/, '$&.')
    await moderate({ action: 'suspend', ...answer, reason }, done)
  }
  return suspended
    ? button('quiet', 'Lift suspension', () =>
        moderate({ action: 'lift' }, `${username} can sign in again.`),
      )
    : button('remove', 'Suspend…', suspend)
}

function itemsButton(account: DeskAccount, desk: Desk): HTMLButtonElement {
  const hint = 'Give or take away something from the shop -- a gift, a refund, a fix.'
  return button('quiet', 'Items…', () => editItems(account, desk), hint)
}

function owned({ owns }: DeskAccount): HTMLElement | false {
  const names = owns.map(({ name, until }) => (until ? `${name} (until ${dateOf(until)})` : name))
  return names.length > 0 && make('small', {}, `owns: ${names.join(', ')}`)
}

function membership({ subscription }: DeskAccount): HTMLElement | false {
  if (subscription?.status !== 'active' || !subscription.until) return false
  const { tier, until, before } = subscription
  return make('small', {}, `${tier} until ${dateOf(until)}, then back to ${before || 'free'}`)
}
