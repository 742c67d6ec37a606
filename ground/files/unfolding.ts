// A picture of a few kilobytes can unfold to hundreds of millions of pixels. Every browser that shows it works them all
// out, with gigabytes of memory, and its page stands still meanwhile.
import { type Refusal, refuse } from '../../protocol/index.ts'
import { avifFrames } from './avif.ts'
import { identify, type PictureSize } from './image-types.ts'
import { gifFrames, iconPictures, sizeOf } from './picture-size.ts'

/** In pixels. A phone's photo has 24 million. */
const MOST = 25_000_000

/** What browsers work out besides what they show. Throws where that can't be told. */
const INSIDE: Record<string, (bytes: Buffer) => Iterable<PictureSize>> = {
  gif: gifFrames,
  avif: avifFrames,
  ico: iconPictures,
}

/** Why a picture can't be shown to others; null when it can. One that is too broken to have a size shows nothing. */
export function refusalToShow(bytes: Buffer): Refusal | null {
  try {
    const inside = INSIDE[identify(bytes)?.ext ?? '']?.(bytes) ?? []
    for (const size of [sizeOf(bytes), ...inside])
      if (size && areaOf(size) > MOST) return tooLarge(size)
    return null
  } catch {
    return refuse('We can’t tell how large that picture is. Export it as PNG, JPEG, GIF or WebP.')
  }
}

const areaOf = ({ width, height }: PictureSize) => width * height

function tooLarge({ width, height }: PictureSize): Refusal {
  const [across, down] = [width, height].map((side) => side.toLocaleString('en-US'))
  return refuse(
    `That picture is ${across} × ${down} pixels. The limit is 5,000 × 5,000, or as many in another shape — try exporting it smaller.`,
  )
}
