import { forgetAllGames, forgetGame, type RecentGame } from '../stored/recent-games.ts'
import { Button } from '../ui/Button.tsx'
import { FadingList } from '../ui/FadingList.tsx'
import { enterToJoin } from './enter-to-join.ts'
import { savedLabel } from './saved-label.ts'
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
  // One that was brought back from a file has the name of the one that it is a copy of.
  const seen = games.map((game) => ({ ...game, savedAt: game.at }))
  return (
    <>
      <FadingList>
        <ul>
          {seen.map((game) => (
            <li key={game.id}>
              <button
                type="button"
                aria-pressed={game.id === selected}
                onClick={() => onPick(game)}
                onKeyDown={enterToJoin}
              >
                <b className="name">{game.name}</b>
                <small>
                  {[
                    game.gm ? `${game.gm}’s table` : game.id,
                    savedLabel(game, seen),
                    game.password && 'password saved',
                  ]
                    .filter(Boolean)
                    .join(' · ')}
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
