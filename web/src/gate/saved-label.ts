import type { GameRecord } from '../../../protocol/index.ts'

type Game = Pick<GameRecord, 'id' | 'name' | 'gm' | 'savedAt'>

const day = new Intl.DateTimeFormat(undefined, { day: 'numeric', month: 'short' })
const time = new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit' })

/** Tells a game from others of its name and GM, by as little as it takes. Any other game needs no label. */
export function savedLabel(game: Game, games: readonly Game[]): string {
  const twins = games.filter(({ name, gm }) => name === game.name && (gm ?? '') === (game.gm ?? ''))
  if (twins.length < 2) return ''
  const form = [byDay, byMinute].find((each) => new Set(twins.map(each)).size === twins.length)
  const idEnd = `· ${game.id.slice(-4)}`
  const saved = (form ?? byMinute)(game)
  if (!saved) return idEnd
  return form ? saved : `${saved} ${idEnd}`
}

/** Games without a readable time count as saved together. */
const written = (write: (at: Date) => string) => (game: Game) => {
  const at = new Date(game.savedAt)
  return Number.isNaN(at.getTime()) ? '' : write(at)
}
const byDay = written((at) => day.format(at))
const byMinute = written((at) => `${day.format(at)}, ${time.format(at)}`)
