// The games that are on here, and those this browser has been to.
import { useEffect, useRef, useState } from 'react'
import type { GameRecord } from '../../../protocol/index.ts'
import { serviceDomain } from '../service/address.ts'
import { recentForHost } from '../stored/recent-games.ts'
import { Button } from '../ui/Button.tsx'
import { FadingList } from '../ui/FadingList.tsx'
import { Tabs } from '../ui/Tabs.tsx'
import type { Accounts } from './accounts.ts'
import { enterToJoin } from './enter-to-join.ts'
import { RecentGames } from './RecentGames.tsx'
import { savedLabel } from './saved-label.ts'
import type { OnPick } from './sit-down.ts'
import { type GameList, useGameList } from './use-game-list.ts'
import './ServerBrowser.css'

export function ServerBrowser({
  name,
  selected,
  wanted,
  accounts,
  onPick,
  onHost,
}: {
  /** Under which somebody is about to join. */
  name: string
  selected: string | null
  /** The game that the page's address asks for. */
  wanted: string | null
  accounts: Accounts
  onPick: OnPick
  onHost: () => void
}) {
  const [tab, setTab] = useState<'games' | 'recent'>('games')
  const [recent, setRecent] = useState(() => recentForHost())
  const list = useGameList()
  useWanted(list.games, wanted, selected, onPick)

  const signedOut = accounts.enabled && !accounts.account
  const count = list.games?.length
  // After the listed games come, for whoever owns this computer, those that nobody plays now.
  const unplayed = list.games
    ?.slice(list.listed ?? count)
    .find(({ id, online }) => id === selected && online === 0)
  return (
    <section className="server-browser" aria-label="Games">
      <Tabs
        label="Games"
        panel="server-browser-games"
        selected={tab}
        onSelect={setTab}
        tabs={[
          { key: 'games', name: count === undefined ? 'Games' : `Games (${count})` },
          { key: 'recent', name: recent.length > 0 ? `Recent (${recent.length})` : 'Recent' },
        ]}
      />
      <div
        id="server-browser-games"
        role="tabpanel"
        aria-label={tab === 'games' ? 'Games' : 'Recent'}
      >
        {tab === 'games' ? (
          <>
            <p className="unseen" aria-live="polite">
              {count !== undefined && countLine(list.listed ?? count)}
            </p>
            <FadingList>
              <Games list={list} selected={selected} signedOut={signedOut} onPick={onPick} />
            </FadingList>
          </>
        ) : (
          <RecentGames
            games={recent}
            selected={selected}
            onPick={onPick}
            onForgot={() => setRecent(recentForHost())}
          />
        )}
        {unplayed?.gm && unplayed.gm !== name.trim() && (
          <p role="status">
            If you led {unplayed.name}, join as “{unplayed.gm}” to lead it again.
          </p>
        )}
      </div>
      <footer>
        <HostingHere signedOut={signedOut} onHost={onHost} />
      </footer>
    </section>
  )
}

/** Picks the game of the page's address when it is first listed, unless the player chose another before. */
function useWanted(
  games: GameRecord[] | null,
  wanted: string | null,
  selected: string | null,
  onPick: OnPick,
): void {
  const done = useRef(wanted === null)
  useEffect(() => {
    if (done.current) return
    const listed = games?.find(({ id }) => id === wanted)
    if (selected !== null && selected !== wanted) done.current = true
    else if (listed) {
      done.current = true
      onPick(listed)
    }
  }, [games, wanted, selected, onPick])
}

function countLine(count: number): string {
  if (count === 0) return 'No games being hosted right now.'
  return `${count} ${count === 1 ? 'game' : 'games'} being hosted right now`
}

function Games({
  list: { games, failed, why },
  selected,
  signedOut,
  onPick,
}: {
  list: GameList
  selected: string | null
  signedOut: boolean
  onPick: OnPick
}) {
  return (
    <>
      {failed && <p>Couldn’t reach this server’s game list. It may have gone offline.</p>}
      {failed && why && <p>{why}</p>}
      {!games && !failed && <p>Looking…</p>}
      {games?.length === 0 && !failed && (
        <p>
          No games are running here yet. {signedOut ? 'Sign in to start one.' : 'Start one below.'}
        </p>
      )}
      {games && games.length > 0 && (
        <ul>
          {games.map((game) => (
            <GameRow
              key={game.id}
              game={game}
              saved={savedLabel(game, games)}
              picked={game.id === selected}
              onPick={onPick}
            />
          ))}
        </ul>
      )}
    </>
  )
}

function GameRow({
  game,
  saved,
  picked,
  onPick,
}: {
  game: GameRecord
  saved: string
  picked: boolean
  onPick: OnPick
}) {
  const { id, name, locked, gm, players, online, system } = game
  const facts = [gm ? `${gm}’s table` : 'No GM yet', system, saved && `saved ${saved}`]
  return (
    <li>
      <button
        type="button"
        aria-pressed={picked}
        onClick={() => onPick({ id, name, locked })}
        onKeyDown={enterToJoin}
      >
        <b className="name">
          {name}
          {locked && (
            <span role="img" title="Needs a password" aria-label="Needs a password">
              {' 🔒'}
            </span>
          )}
        </b>
        <small>{facts.filter(Boolean).join(' · ')}</small>
        <span className="server-browser-seats" data-live={online > 0 || undefined}>
          {online > 0 ? `${online} online` : `${players} ${players === 1 ? 'seat' : 'seats'}`}
        </span>
      </button>
    </li>
  )
}

function HostingHere({ signedOut, onHost }: { signedOut: boolean; onHost: () => void }) {
  if (serviceDomain()) {
    return (
      <p>
        Want to run a game of your own? <a href="/download">Get the app</a> — you host from your own
        computer, and your players join right here.
      </p>
    )
  }
  if (signedOut) {
    return (
      <p>
        Sign in above to host a game of your own. Joining someone else’s doesn’t need an account.
      </p>
    )
  }
  return (
    <Button look="quiet" onClick={onHost}>
      Host a new game
    </Button>
  )
}
