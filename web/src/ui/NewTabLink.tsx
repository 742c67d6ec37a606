import type { ComponentProps } from 'react'

/** Opens beside the game, and doesn't tell the other side which game it was. */
export function NewTabLink(props: ComponentProps<'a'>) {
  return <a {...props} target="_blank" rel="noreferrer" />
}
