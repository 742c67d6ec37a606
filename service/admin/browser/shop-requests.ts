import { fill, make, part } from '../../../ground/browser/elements.ts'
import type { DeskSummary } from '../../../protocol/admin.ts'

const list = part('asked', HTMLElement)

/** What the community asks for. The team answers in the forum, where everybody sees it. */
export function drawCommunity({ requests }: DeskSummary): void {
  part('requests', HTMLElement).hidden = !requests
  if (!requests) return
  const lines = requests.map(({ id, title, kind, licence, status, votes, author }) => {
    const thread = { href: `${list.dataset.threads}${id}`, target: '_blank', rel: 'noopener' }
    return make(
      'div',
      {},
      make('span', { class: 'tag' }, `▲ ${votes}`),
      ' ',
      make('a', thread, title),
      ` · ${kind} · ${licence} · ${status} · by ${author}`,
    )
  })
  fill(list, ...(lines.length > 0 ? lines : ['No open requests.']))
}
