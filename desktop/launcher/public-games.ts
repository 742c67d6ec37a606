import { fill, make, part } from '../../ground/browser/elements.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { answered, app } from './app.ts'
import { gameRow, tableOf } from './game-row.ts'
import { openTable } from './join.ts'
import { refill } from './refill.ts'
import { serviceHost, serviceUrl } from './service.ts'

const EVERY: Milliseconds = 30_000

const list = part('public', HTMLElement)
const count = part('public-count', HTMLElement)

export function followPublicGames(): void {
  part('refresh', HTMLButtonElement).addEventListener('click', loadPublicGames)
  setInterval(loadPublicGames, EVERY)
  loadPublicGames()
}

async function loadPublicGames(): Promise<void> {
  const answer = await answered(app.publicGames())
  if (!answer?.ok) {
    refill(list)
    const host = make('span', { 'data-service-host': true }, serviceHost())
    fill(count, 'Couldn’t reach ', host, ' just now.')
    return
  }
  const { games } = answer
  count.textContent = countOf(games.length)
  refill(
    list,
    ...games.map(({ id, name, gm, system, locked, online }) =>
      gameRow({
        id,
        name,
        facts: [tableOf(gm), system, locked && 'password'],
        end: `${online} ${online === 1 ? 'player' : 'players'}`,
        click: () => openTable(serviceUrl(`/?game=${encodeURIComponent(id)}`)),
      }),
    ),
    games.length === 0 &&
      make('li', { class: 'hint' }, 'Games that are running with somebody at them show up here.'),
  )
}

function countOf(games: number): string {
  if (games === 0) return 'Nobody is hosting a public game right now.'
  return `${games} ${games === 1 ? 'game' : 'games'} being hosted right now`
}
