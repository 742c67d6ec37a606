import { isRecord } from '../../../engine/records.ts'
import { thisHost } from '../service/relay.ts'
import { readJson, store } from './storage.ts'

const KEY = 'quorvell.recent'
const MOST = 5

export interface RecentGame {
  /** Where it was found, as `thisHost` says. */
  host: string
  id: string
  name: string
  gm: string | null
  locked: boolean
  password: string
  at: number
}

function readAll(): RecentGame[] {
  const stored = readJson(KEY)
  if (!Array.isArray(stored)) return []
  return stored.filter(isRecord).flatMap(({ host, id, name, gm, locked, password, at }) =>
    typeof host === 'string' && typeof id === 'string'
      ? [
          {
            host,
            id,
            name: typeof name === 'string' ? name : id,
            gm: typeof gm === 'string' ? gm : null,
            locked: locked === true,
            password: typeof password === 'string' ? password : '',
            at: typeof at === 'number' ? at : 0,
          },
        ]
      : [],
  )
}

const write = (games: RecentGame[]) => store(KEY, JSON.stringify(games.slice(0, MOST)))
const isSame = (game: RecentGame, id: string, host: string) => game.id === id && game.host === host

export function recentForHost(host = thisHost()): RecentGame[] {
  return readAll().filter((game) => game.host === host)
}

export function rememberGame({
  id,
  name,
  gm,
  locked,
  password,
  host = thisHost(),
}: Pick<RecentGame, 'id' | 'name' | 'gm' | 'locked' | 'password'> & { host?: string }): void {
  if (!id) return
  const all = readAll()
  const before = all.find((game) => isSame(game, id, host))
  const game: RecentGame = {
    host,
    id,
    name: name || id,
    gm,
    locked,
    password: password || (before?.password ?? ''),
    at: Date.now(),
  }
  write([game, ...all.filter((each) => !isSame(each, id, host))])
}

export function forgetGame(id: string, host = thisHost()): void {
  write(readAll().filter((game) => !isSame(game, id, host)))
}

export const forgetAllGames = () => write([])

export function rememberedPassword(id: string, host = thisHost()): string {
  return readAll().find((game) => isSame(game, id, host))?.password ?? ''
}
