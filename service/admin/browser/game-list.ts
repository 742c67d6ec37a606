// The tables that are running now. They alone are kept current: anything else may hold what somebody is typing.

import { button } from '../../../ground/browser/button.ts'
import { counted } from '../../../ground/browser/counted.ts'
import { make, part } from '../../../ground/browser/elements.ts'
import { post, read } from '../../../ground/browser/requests.ts'
import { underWay } from '../../../ground/browser/under-way.ts'
import type { DeskSummary, DeskTable } from '../../../protocol/admin.ts'
import type { Milliseconds } from '../../../protocol/basics.ts'
import { askLength } from './ask-length.ts'
import { longTable } from './long-table.ts'
import { runningTime } from './running-time.ts'
import { say } from './tell.ts'

const OFTEN: Milliseconds = 30_000

const nameOf = ({ name, id }: Pick<DeskTable, 'name' | 'id'>) => name || id

const table = part('games', HTMLTableElement)
const drawRows = longTable<DeskTable>(table, nameOf)

export function drawGames({ tables, can }: DeskSummary): void {
  const people = tables.reduce((sum, { online }) => sum + online, 0)
  const sum = `${counted(tables.length, 'game')} running · ${counted(people, 'person', 'people')} connected`
  part('games-sum', HTMLElement).textContent = tables.length > 0 ? sum : ''
  part('no-games', HTMLElement).hidden = tables.length > 0
  table.hidden = tables.length === 0
  drawRows(tables, (game) => {
    const { id, hasPassword, listed, host, systemName, systemId, online, liveSince, seats } = game
    const tag = [hasPassword && '🔒', !listed && 'unlisted'].filter(Boolean).join(' ')
    return make(
      'tr',
      { 'data-id': id },
      make('th', { scope: 'row' }, nameOf(game), tag && make('span', { class: 'tag' }, tag)),
      make('td', {}, host ?? '—'),
      make('td', {}, systemName ?? systemId),
      make('td', { class: 'of' }, make('b', {}, online), ` / ${seats.length}`),
      make('td', {}, liveSince === null ? '—' : runningTime(liveSince)),
      make('td', {}, ...players(game)),
      make('td', { class: 'end' }, can.stopGames && stopButton(game)),
    )
  })
}

function players({ seats }: DeskTable): (HTMLElement | string)[] {
  return seats.flatMap(({ name, online, isGM, coGM }, place) => {
    const role = coGM ? ' (co-GM)' : isGM ? ' (GM)' : ''
    const seat = make(
      'span',
      { class: !online && 'away' },
      name,
      role && make('span', { class: 'of' }, role),
      !online && ' · away',
    )
    return place > 0 ? [', ', seat] : [seat]
  })
}

function stopButton({ id, name, host }: DeskTable): HTMLButtonElement {
  const game = nameOf({ name, id })
  async function stop(): Promise<void> {
    const asked = await askLength({
      heading: `Stop “${game}”`,
      action: 'Stop game',
      explain: `Everyone at it goes back to the game list. The game stays saved and ${host ?? 'its GM'} can host it again.`,
      reason: 'A reason they will see',
      timed: false,
      stop: true,
    })
    if (!asked) return
    await underWay(press, async () => {
      const answer = await post('/admin/api/table/stop', { id, reason: asked.reason })
      if ('error' in answer) say(answer.error, 'bad')
      else say(`Stopped “${game}”. ${sentBack(answer.disconnected)} sent back to the game list.`)
      await refreshGames()
    })
  }
  const press = button('remove', 'Stop game', stop)
  return press
}

const sentBack = (people: number) =>
  `${counted(people, 'person', 'people')} ${people === 1 ? 'was' : 'were'}`

/** Whatever fails leaves the list as it was. */
async function refreshGames(): Promise<void> {
  const answer = await read('/admin/api/summary', { only: 'tables' })
  if ('tables' in answer) drawGames(answer)
}

/** From now on the list is kept current while somebody can see it. */
export function watchGames(): void {
  part('refresh-games', HTMLButtonElement).addEventListener('click', refreshGames)
  setInterval(() => {
    if (!document.hidden) refreshGames()
  }, OFTEN)
}
