import { forgetAllGames, forgetGame, type RecentGame } from '../stored/recent-games.ts'
import { Button } from '../ui/Button.tsx'
import { FadingList } from '../ui/FadingList.tsx'
import { enterToJoin } from './enter-to-join.ts'
import type { OnPick } from './sit-down.ts'

export function RecentGames({
  games,
  selected,
  onPick,
  onForgot,
}: {
  games: readonly RecentGame[]
  selected: string | null
  onPick: OnPick
  onForgot: () => void
}) {
  if (games.length === 0) {
    return <p>Games you join will be remembered here, so you can get back to them in one click.</p>
  }
  return (
    <>
      <FadingList>
        <ul>
          {games.map((game) => (
            <li key={game.id}>
              <button
                type="button"
                aria-pressed={game.id === selected}
                onClick={() => onPick(game)}
                onKeyDown={enterToJoin}
              >
                <b className="name">{game.name}</b>
                <small>
                  {game.gm ? `${game.gm}’s table` : game.id}
                  {game.password && ' · password saved'}
                </small>
              </button>
              <Button
                look="quiet"
                size="small"
                title={`Forget ${game.name}`}
                onClick={() => {
                  forgetGame(game.id)
                  onForgot()
                }}
              >
                Forget
              </Button>
            </li>
          ))}
        </ul>
      </FadingList>
      <p>
        Kept in this browser, on this device — including the passwords, so you don’t have to ask for
        them again. Anyone who uses this browser can see them.{' '}
        <Button
          look="link"
          onClick={() => {
            forgetAllGames()
            onForgot()
          }}
        >
          Forget all
        </Button>
      </p>
    </>
  )
}
