// What the page was written with, and what all of its screens stand on.

import { part } from '../../../ground/browser/elements.ts'
import type { ForumFront } from '../../../protocol/forum.ts'
import { placesUnder } from './places.ts'

export const view = part('view', HTMLElement)

/** The public service, by its origin; empty where that is this one. */
export const PLAY = view.dataset.play ?? ''

const standsAlone = (view.dataset.forumHosts ?? '').split(',').includes(location.hostname)
export const places = placesUnder(standsAlone ? '' : '/community')

export interface Forum {
  info: ForumFront
  /** Asks again who is reading and what they may, and leaves the screen alone. */
  refresh(): Promise<void>
  /** Asks again for what the screen shows, and draws it anew. */
  redraw(): Promise<void>
}
