// What an account keeps, and the room that it has left.

import { button } from '../../../ground/browser/button.ts'
import { dateAndTimeOf } from '../../../ground/browser/dates.ts'
import { ask } from '../../../ground/browser/dialog.ts'
import { make, part } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { said, say } from '../../../ground/browser/say.ts'
import { toast } from '../../../ground/browser/toast.ts'
import type { CloudFile, ServiceReads } from '../../../protocol/index.ts'
import { sizeOf } from './sizes.ts'

type Kept = ServiceReads['/api/cloud']

const NO_ROOM =
  'Cloud saves come with a membership, from Pro up. Your games are still saved on your own computer.'
const NOTHING = 'No games in your cloud yet. In a game, open GM and press Save to my cloud.'

export function keptCards(kept: Kept, reload: () => void): HTMLElement[] {
  const { files } = kept
  const list =
    files.length > 0
      ? make('ul', { class: 'list saves' }, ...files.map((file) => row(file, reload)))
      : make('section', { class: 'card muted' }, make('p', {}, NOTHING))
  const how =
    'To open one on this computer: Download it, then in a game open GM and press Restore from a file.'
  return [roomCard(kept), list, ...(files.length > 0 ? [make('p', { class: 'small' }, how)] : [])]
}

function roomCard({ used, quota, unavailable }: Kept): HTMLElement {
  if (unavailable) return make('section', { class: 'card' }, make('p', {}, unavailable))
  if (quota === 0) {
    const shop = part('memberships', HTMLAnchorElement).href
    const link = make('a', { href: shop }, 'See memberships')
    return make('section', { class: 'card inline' }, make('p', {}, NO_ROOM), make('p', {}, link))
  }
  const share = Math.min(100, Math.round((used / quota) * 100))
  const bar = make('div', { class: 'room', 'aria-hidden': 'true' }, make('i', {}))
  bar.style.setProperty('--share', `${share}%`)
  const words = `${sizeOf(used)} of ${sizeOf(quota)} used`
  return make('section', { class: 'card' }, make('p', {}, words), bar)
}

function row({ id, name, bytes, savedAt }: CloudFile, reload: () => void): HTMLElement {
  const line = said()
  // A link that only loads leaves the page as it is, also when there is nothing to load any more.
  const download = () => {
    make('a', { href: `/api/cloud/file/${encodeURIComponent(id)}`, download: true }).click()
    // The app's windows have no list of downloads that would tell.
    say(line, 'Look for it in your downloads.')
  }
  const remove = async () => {
    const sure = await ask({
      title: `Delete the cloud copy of “${name}”?`,
      text: 'The game on your computer is not touched.',
      action: 'Delete',
      danger: true,
    })
    if (!sure) return
    const answer = await post('/api/cloud/delete', { id })
    if ('error' in answer) toast(answer.error)
    reload()
  }
  const facts = `${sizeOf(bytes)} · saved ${dateAndTimeOf(savedAt)}`
  return make(
    'li',
    {},
    make(
      'div',
      {},
      make('b', { class: 'title' }, name),
      make('p', { class: 'small' }, facts),
      line,
    ),
    button('quiet', 'Download', download),
    button('remove', 'Delete', remove),
  )
}
