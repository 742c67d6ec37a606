import type { KeyboardEvent } from 'react'

/** Enter picks a game, and once more it joins: what was chosen by mouse or by keyboard is one key away. */
export function enterToJoin(event: KeyboardEvent<HTMLButtonElement>): void {
  const { key, repeat, currentTarget: game } = event
  if (key !== 'Enter' || game.ariaPressed !== 'true') return
  event.preventDefault()
  // A key held down is no second press.
  if (!repeat) game.form?.requestSubmit()
}
