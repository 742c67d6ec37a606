// Cards with more of one account than fits into its row. They stay open while the table is drawn anew.

import { button } from '../../../ground/browser/button.ts'
import { dateOf } from '../../../ground/browser/dates.ts'
import { type Child, make, part } from '../../../ground/browser/elements.ts'
import { focusAt, placeOf } from '../../../ground/browser/keep-focus.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { DeskAccount, DeskSummary, Permission } from '../../../protocol/admin.ts'
import { askLength } from './ask-length.ts'
import { change } from './change.ts'
import type { Desk } from './desk.ts'
import { say } from './tell.ts'

export function editPermissions({ id, username, permissions }: DeskAccount, desk: Desk): void {
  const ticks = desk.summary.permissions.map(({ key, what }) => {
    const tick = make('input', { type: 'checkbox', checked: permissions.includes(key) })
    const words = make('span', {}, make('b', {}, key), ` — ${what}`)
    return { key, tick, label: make('label', { class: 'tick' }, tick, words) }
  })
  async function save(): Promise<void> {
    const ticked: Permission[] = ticks.filter(({ tick }) => tick.checked).map(({ key }) => key)
    await change(desk, id, { permissions: ticked })
    close()
  }
  const close = openCard(
    `Permissions of ${username}`,
    make('div', { class: 'rights' }, ...ticks.map(({ label }) => label)),
    make(
      'div',
      { class: 'act' },
      button('main', `Save ${username}’s permissions`, save),
      button('quiet', 'Cancel', () => close()),
    ),
  )
}

export function editItems(account: DeskAccount, desk: Desk): void {
  const { username, owns } = account
  const lines = desk.summary.shopItems.map((item) => {
    const has = owns.some(({ itemId }) => itemId === item.id)
    const hand = async () => {
      if (await handOver(account, item, has)) {
        close()
        await desk.refresh()
      }
    }
    const press = has ? button('remove', 'Take away', hand) : button('quiet', 'Give', hand)
    return make('div', { class: 'line' }, press, ' ', `${item.name} (${item.kind})`)
  })
  const close = openCard(
    `Items of ${username}`,
    make(
      'p',
      { class: 'note' },
      `What ${username} has from the shop. Giving something is the same as them buying it; taking it away is a refund.`,
    ),
    ...lines,
    make(
      'div',
      { class: 'act' },
      button('quiet', 'Close', () => close()),
    ),
  )
}

/** Answers whether it was given, or taken. */
async function handOver(
  { id, username }: DeskAccount,
  { id: itemId, name }: DeskSummary['shopItems'][number],
  take: boolean,
): Promise<boolean> {
  const asked = take ? { length: '' } : await askLength({ heading: `Give ${name} to ${username}` })
  if (!asked) return false
  const answer = await post('/admin/api/account/grant', { id, itemId, take, length: asked.length })
  if ('error' in answer) {
    say(answer.error, 'bad')
    return false
  }
  const end = answer.until ? ` until ${dateOf(answer.until)}` : ''
  say(`${take ? 'Took' : 'Gave'} ${name} ${take ? 'from' : 'to'} ${username}${end}.`)
  return true
}

/** The newest stands next to the table. Answers what closes it, and gives the focus back to whatever opened it. */
function openCard(name: string, ...children: Child[]): () => void {
  const opener = placeOf(document.activeElement)
  const card = make('section', { class: 'card', 'aria-label': name, tabindex: -1 }, ...children)
  part('cards', HTMLElement).prepend(card)
  card.focus({ preventScroll: true })
  return () => {
    card.remove()
    if (opener) focusAt(part('accounts', HTMLElement), opener)
  }
}
