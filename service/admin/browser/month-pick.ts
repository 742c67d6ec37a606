// One item a month that members of the higher tiers may use without owning it.

import { button } from '../../../ground/browser/button.ts'
import { choice } from '../../../ground/browser/choice.ts'
import { fill, make, part } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { said, say } from '../../../ground/browser/say.ts'
import type { DeskShop } from '../../../protocol/admin.ts'

const NOTHING_TO_PICK = 'Add a game system or content to the shop first; the pick is one of those.'

export function drawPicks({ items, picks: known }: DeskShop): void {
  const pickable = items.filter(({ kind }) => kind !== 'tier')
  const names = Object.fromEntries(pickable.map(({ id, name }) => [id, name]))
  let picks: { month: string; itemId: string; name: string }[] = known
  const thisMonth = new Date().toISOString().slice(0, 7)
  const month = make('input', {
    class: 'input',
    type: 'month',
    value: thisMonth,
    'aria-label': 'Month',
    input: showPick,
  })
  const item = choice(names, { nothing: '(no pick)' })
  item.select.ariaLabel = 'Item'
  const note = said()
  const list = make('ul', { class: 'whole' })

  function showPick(): void {
    item.select.value = picks.find((pick) => pick.month === month.value)?.itemId ?? ''
  }
  function showPicks(): void {
    fill(list, ...picks.map(({ month, name }) => make('li', {}, `${month}: ${name}`)))
  }
  async function set(): Promise<void> {
    const itemId = item.chosen()
    const answer = await post('/admin/api/shop/pick', { month: month.value, itemId })
    if ('error' in answer) return say(note, answer.error, 'bad')
    say(note, itemId ? 'Set.' : 'Cleared.', 'good')
    const nameOf = (id: string) => names[id] ?? picks.find((pick) => pick.itemId === id)?.name ?? id
    picks = answer.picks.map((pick) => ({ ...pick, name: nameOf(pick.itemId) }))
    showPicks()
  }

  showPick()
  showPicks()
  if (pickable.length === 0) say(note, NOTHING_TO_PICK)
  fill(
    part('pick', HTMLElement),
    month,
    item.select,
    make('div', { class: 'act whole' }, button('plain', 'Set the pick', set), note),
    list,
  )
}
