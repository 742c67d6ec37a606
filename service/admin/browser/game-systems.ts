import { fill, make, part } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import type { DeskShop } from '../../../protocol/admin.ts'
import type { Desk } from './desk.ts'
import { rowList } from './row-list.ts'
import { say } from './tell.ts'

type System = DeskShop['systems'][number]

/** How each installed game system is offered to whoever hosts. */
export function drawSystems({ systems, access }: DeskShop, desk: Desk): void {
  const rows = systems.map((system) => {
    const { id, name, source } = system
    return make(
      'tr',
      { 'data-id': id },
      make('th', { scope: 'row' }, name),
      make('td', {}, source === 'yours' ? 'made here' : 'ships with Quorvell'),
      make('td', {}, offer(system, access, desk)),
    )
  })
  fill(part('systems', HTMLElement), ...rows)
}

function offer(
  { id, name, source, access: chosen }: System,
  labels: DeskShop['access'],
  { refresh }: Desk,
): HTMLSelectElement {
  const isOurs = source !== 'yours'
  return rowList(labels, {
    label: `How ${name} is offered`,
    title: isOurs ? '' : 'Made on this machine -- not part of the catalog.',
    disabled: !isOurs,
    chosen,
    async change(access) {
      const answer = await post('/admin/api/shop/system', { id, access })
      const refused = 'error' in answer
      if (refused) say(answer.error, 'bad')
      else say(`${name}: ${labels[access]}.`)
      await refresh()
      return !refused
    },
  })
}
