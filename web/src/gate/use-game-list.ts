import { useEffect, useState } from 'react'
import type { GameRecord } from '../../../protocol/index.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { askEditor, holdsEditorKey } from '../stored/editor-key.ts'
import { probeRelayGames } from './probe-relay-games.ts'

const REFRESH_MS = 8000

export interface GameList {
  /** Null while nobody has answered. */
  games: GameRecord[] | null
  /** How many of them are being played; all, where nothing is said. */
  listed?: number
  failed: boolean
  /** What stands in the way of a game's code, in a sentence. */
  why?: string
}

/** The games being hosted here, asked for again and again while somebody looks at them. */
export function useGameList(): GameList {
  const [list, setList] = useState<GameList>({ games: null, failed: false })
  useEffect(() => {
    const code = relayCodeFromPath()
    let timer: ReturnType<typeof setTimeout> | undefined
    let looking = true
    async function load() {
      const { again, ...next } = await (code === null ? fromServer() : fromRelay(code))
      if (!looking) return
      setList((last) => ({ ...last, ...next }))
      if (again) timer = setTimeout(load, REFRESH_MS)
    }
    load()
    return () => {
      looking = false
      clearTimeout(timer)
    }
  }, [])
  return list
}

/** Without games, the last ones stay. */
type Loaded = Partial<GameList> & { failed: boolean; again: boolean }

async function fromServer(): Promise<Loaded> {
  try {
    // Whoever sits at the computer that keeps the games also finds those that nobody plays now.
    const own = holdsEditorKey() ? await askEditor('/api/editor/games') : null
    const answer = own?.ok ? own : await fetch('/api/games')
    if (!answer.ok) throw new Error(answer.statusText)
    const { games, listed } = await answer.json()
    return { games: Array.isArray(games) ? games : [], listed, failed: false, again: true }
  } catch {
    return { failed: true, again: true }
  }
}

async function fromRelay(code: string): Promise<Loaded> {
  const answer = await probeRelayGames(code)
  if ('games' in answer) return { games: answer.games, failed: false, again: true }
  const { error, turnedAway } = answer
  // The service locks out whoever keeps bringing a wrong code, also for right ones.
  return { games: null, failed: true, why: error, again: !turnedAway }
}
