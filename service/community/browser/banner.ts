import { type Child, make } from '../../../ground/browser/elements.ts'
import type { PublicProfile } from '../../../protocol/forum.ts'

/** The strip over somebody's column. One that moves can be stopped, and stands still for whoever asked for calm. */
export function bannerFor({
  banner,
  bannerMoves,
}: Pick<PublicProfile, 'banner' | 'bannerMoves'>): Child {
  if (!banner) return null
  const error = () => strip.remove()
  const picture = make('img', { loading: 'lazy', src: banner, alt: '', error })
  const strip = make('span', { class: 'strip' }, picture)
  if (bannerMoves) strip.append(pauseButton(picture))
  return strip
}

function pauseButton(picture: HTMLImageElement): HTMLButtonElement {
  let still: HTMLCanvasElement | null = null
  const button = make('button', { type: 'button', click: () => (still ? play() : pause()) })

  function label(): void {
    button.textContent = still ? '▶' : '❚❚'
    button.title = button.ariaLabel = still ? 'Play this banner' : 'Pause this banner'
  }

  function pause(): void {
    still = stillOf(picture)
    if (still) picture.replaceWith(still)
    label()
  }

  function play(): void {
    still?.replaceWith(picture)
    still = null
    label()
  }

  label()
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
    if (picture.complete) pause()
    else picture.addEventListener('load', pause, { once: true })
  }
  return button
}

/** A moving picture as a still one, for which browsers take its first frame; null while it shows nothing yet. */
function stillOf(picture: HTMLImageElement): HTMLCanvasElement | null {
  const { naturalWidth: width, naturalHeight: height } = picture
  const still = make('canvas', { width, height })
  if (!picture.complete || width === 0) return null
  still.getContext('2d')?.drawImage(picture, 0, 0)
  return still
}
