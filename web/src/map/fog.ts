// Draws the fog of war on a canvas of a capped size, which the page stretches over the map. The torn, soft edge of
// sight is costly, so it is drawn once for each change of what is seen; the smoke then drifts over it for little.
import type { Fraction, Polygon } from '../../../protocol/index.ts'
import { type Extent, type Size, UNITS } from './viewport.ts'

/** Pixels on the longer side. The edges are soft: more would not be seen. */
const LONGEST = 512
/** How far noise tears an edge, and how far it is blurred, in widths of the map. */
const TORN = 0.06
const SOFT = 0.005
const NOISE = 14
/** On a finer grid edges are torn less, or much of a corridor in plain view would lie in the fog. */
const USUAL_SQUARES = 20
const OPACITY = 0.86
const SMOKE_OPACITY = 0.5

interface Puff {
  x: number
  y: number
  across: number
  down: number
  /** Seconds from one end of its way to the other. */
  takes: number
  /** Where it is at both ends, as [x, y, scale]. */
  ends: [[number, number, number], [number, number, number]]
}

/** In shares of the map. */
const PUFFS: Puff[] = [
  {
    x: 0.3,
    y: 0.32,
    across: 0.46,
    down: 0.3,
    takes: 71,
    ends: [
      [-0.06, 0.01, 1],
      [0.07, -0.03, 1.15],
    ],
  },
  {
    x: 0.72,
    y: 0.66,
    across: 0.52,
    down: 0.34,
    takes: 93,
    ends: [
      [0.05, 0.02, 1.1],
      [-0.06, -0.02, 0.95],
    ],
  },
  {
    x: 0.5,
    y: 0.9,
    across: 0.4,
    down: 0.26,
    takes: 59,
    ends: [
      [0.03, -0.04, 0.95],
      [-0.05, 0.03, 1.2],
    ],
  },
]

export function fogSize({ w, h }: Size): Size {
  const aspect = w / h
  return {
    w: Math.round(LONGEST * Math.min(1, aspect)),
    h: Math.round(LONGEST / Math.max(1, aspect)),
  }
}

/** What is seen, to be cut out of the fog. */
export async function drawSeen(fog: Polygon[], extent: Extent): Promise<HTMLCanvasElement> {
  const { w, h } = fogSize(extent)
  const drawing = new Image(w, h)
  drawing.src = `data:image/svg+xml,${encodeURIComponent(seenSvg(fog, extent))}`
  await drawing.decode()
  const canvas = document.createElement('canvas')
  canvas.width = w
  canvas.height = h
  canvas.getContext('2d')?.drawImage(drawing, 0, 0, w, h)
  return canvas
}

/** As far off the map as the noise may fetch something from. */
const past = (at: Fraction) => (at <= 0 ? -TORN : at >= 1 ? 1 + TORN : at)

/**
 * Where sight ends only because the map does, it goes on a little: the noise would tear ink blots into the edge of a
 * map that is seen whole.
 */
function beyondTheMap(seen: Polygon): Polygon[] {
  return seen.flatMap(([x1, y1], i) => {
    const [x2, y2] = seen[(i + 1) % seen.length] ?? [x1, y1]
    const alongAnEdge = (x1 === x2 && past(x1) !== x1) || (y1 === y2 && past(y1) !== y1)
    if (!alongAnEdge) return []
    return [
      [
        [x1, y1],
        [past(x1), past(y1)],
        [past(x2), past(y2)],
        [x2, y2],
      ],
    ]
  })
}

/** Only a browser's own filters tear edges this fast. They tear inwards: no light gets past a wall. */
function seenSvg(fog: Polygon[], extent: Extent): string {
  const { w, h } = fogSize(extent)
  const fine = Math.min(1, USUAL_SQUARES / Math.max(extent.squares, extent.rows))
  const areas = fog
    .flatMap((corners) => [corners, ...beyondTheMap(corners)])
    .map((corners) => corners.map(([x, y]) => `${x * UNITS} ${y * UNITS}`).join('L'))
    .map((line) => `<path d="M${line}Z"/>`)
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${w}" height="${h}" viewBox="0 0 ${UNITS} ${UNITS}" preserveAspectRatio="none">
<filter id="torn" filterUnits="userSpaceOnUse" x="-30%" y="-30%" width="160%" height="160%">
<feTurbulence type="fractalNoise" baseFrequency="${NOISE / UNITS} ${(NOISE * extent.h) / extent.w / UNITS}" numOctaves="3" seed="11"/>
<feDisplacementMap in="SourceGraphic" scale="${TORN * fine * UNITS}" xChannelSelector="R" yChannelSelector="G"/>
<feComposite in2="SourceGraphic" operator="in"/>
<feGaussianBlur stdDeviation="${SOFT * UNITS}"/>
</filter>
<g filter="url(#torn)" shape-rendering="crispEdges">${areas.join('')}</g>
</svg>`
}

/** `smokeAt` is the time in seconds that the smoke has drifted; null draws none. */
export function drawFog(
  pen: CanvasRenderingContext2D,
  seen: CanvasImageSource | null,
  smokeAt: number | null,
): void {
  const { width, height } = pen.canvas
  const style = getComputedStyle(pen.canvas)
  pen.globalCompositeOperation = 'source-over'
  pen.clearRect(0, 0, width, height)
  // Whatever is unseen lies in the dark. The fog alone lets the plan of a room through.
  pen.globalAlpha = 1
  pen.fillStyle = 'black'
  pen.fillRect(0, 0, width, height)
  pen.globalAlpha = OPACITY
  pen.fillStyle = style.getPropertyValue('--fog')
  pen.fillRect(0, 0, width, height)
  if (seen) {
    pen.globalAlpha = 1
    pen.globalCompositeOperation = 'destination-out'
    pen.drawImage(seen, 0, 0, width, height)
  }
  if (smokeAt !== null) {
    pen.globalCompositeOperation = 'source-atop'
    // However it is written, it comes back as six digits.
    pen.fillStyle = style.getPropertyValue('--smoke')
    const colour = String(pen.fillStyle)
    for (const puff of PUFFS) drawPuff(pen, puff, smokeAt, colour)
  }
}

function drawPuff(pen: CanvasRenderingContext2D, puff: Puff, at: number, colour: string): void {
  const [from, to] = puff.ends
  // There and back, slowest at both ends.
  const way = (1 - Math.cos((Math.PI * at) / puff.takes)) / 2
  const between = (i: 0 | 1 | 2) => from[i] + (to[i] - from[i]) * way
  const { width, height } = pen.canvas
  const fade = pen.createRadialGradient(0, 0, 0, 0, 0, 1)
  fade.addColorStop(0, colour)
  fade.addColorStop(1, `${colour}00`)
  pen.save()
  pen.globalAlpha = SMOKE_OPACITY * SMOKE_OPACITY
  pen.translate((puff.x + between(0)) * width, (puff.y + between(1)) * height)
  pen.scale(puff.across * width * between(2), puff.down * height * between(2))
  pen.fillStyle = fade
  pen.fillRect(-1, -1, 2, 2)
  pen.restore()
}
