// The torn, soft edge of sight is costly to draw, so it is drawn once for each change of the fog, into a picture of
// a capped size that the page then only stretches.
import type { Polygon } from '../../../protocol/index.ts'

/** Pixels on the longer side. The edges are soft: more would not be seen. */
const LONGEST = 640
/** How far the noise tears an edge, and how far it is blurred, in widths of the map. */
const TORN = 0.06
const SOFT = 0.005
const NOISE = 14

/** What is seen, as a drawing on a map of 1 by 1. */
export function seenSvg(fog: Polygon[], aspect: number, width: number, height: number): string {
  const areas = fog
    .map((corners) => `<path d="M${corners.map(([x, y]) => `${x} ${y}`).join('L')}Z"/>`)
    .join('')
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 1 1" preserveAspectRatio="none">
<filter id="smoke" filterUnits="userSpaceOnUse" x="-.3" y="-.3" width="1.6" height="1.6">
<feTurbulence type="fractalNoise" baseFrequency="${NOISE} ${NOISE / aspect}" numOctaves="3" seed="11"/>
<feDisplacementMap in="SourceGraphic" scale="${TORN}" xChannelSelector="R" yChannelSelector="G"/>
<feGaussianBlur stdDeviation="${SOFT}"/>
</filter>
<g filter="url(#smoke)">${areas}</g>
</svg>`
}

/** An address of a picture that is opaque where the fog lies. Whoever asked gives it back with `revokeObjectURL`. */
export async function drawFogMask(fog: Polygon[], aspect: number): Promise<string> {
  const width = Math.round(LONGEST * Math.min(1, aspect))
  const height = Math.round(LONGEST / Math.max(1, aspect))
  const seen = new Image(width, height)
  seen.src = `data:image/svg+xml,${encodeURIComponent(seenSvg(fog, aspect, width, height))}`
  await seen.decode()
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')
  if (!pen) throw new Error('This browser gives no canvas to draw the fog on.')
  pen.fillRect(0, 0, width, height)
  pen.globalCompositeOperation = 'destination-out'
  pen.drawImage(seen, 0, 0, width, height)
  return URL.createObjectURL(await canvas.convertToBlob())
}
