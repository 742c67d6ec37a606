// A game has an address of its own, /game/<id>; a relayed one keeps the address with its code.
import { GAME_ID_PATTERN, MAX_GAME_NAME } from '../../../protocol/index.ts'

/** The part of a page's address that says what it wants. */
export type Address = Pick<Location, 'pathname' | 'search'>

function asGameId(text: string | null | undefined): string | null {
  const id = text?.toLowerCase() ?? ''
  return GAME_ID_PATTERN.test(id) ? id : null
}

export function gameIdFromPath(path = window.location.pathname): string | null {
  const segment = /^\/game\/([^/]+)\/?$/.exec(path)?.[1]
  try {
    return segment === undefined ? null : asGameId(decodeURIComponent(segment))
  } catch {
    return null
  }
}

export function gameIdFromUrl({ pathname, search }: Address = window.location): string | null {
  return gameIdFromPath(pathname) ?? asGameId(new URLSearchParams(search).get('game'))
}

/** What the app calls the game that it asks for: one that isn't open yet is on no list, and a new browser knows none. */
export function gameNameFromUrl({ search }: Address = window.location): string {
  return new URLSearchParams(search).get('name')?.trim().slice(0, MAX_GAME_NAME) ?? ''
}

export function showGameUrl(id: string): void {
  const game = asGameId(id)
  const { pathname, hash } = window.location
  if (game === null || pathname.startsWith('/g/')) return
  const wanted = `/game/${encodeURIComponent(game)}`
  if (pathname !== wanted) window.history.replaceState(null, '', `${wanted}${hash}`)
}

export function clearGameUrl(): void {
  if (window.location.pathname.startsWith('/game/')) window.history.replaceState(null, '', '/')
}
