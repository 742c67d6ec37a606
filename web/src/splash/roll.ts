// The die of the opening splash: what it shows, and how it crosses the mat. Pure, but for the throw itself.

const SIDES = 20
const SHOWN = 13
const TRIES = 8
/** The largest multiple of 20 that 32 bits can hold: below it every face is equally likely. */
const FAIR = 4_294_967_280

/** A number of 32 bits from the browser's best source, or null without one. */
function draw(): number | null {
  if (typeof crypto === 'undefined') return null
  return crypto.getRandomValues(new Uint32Array(1))[0] ?? null
}

export function rollD20(bits: () => number | null = draw): number {
  for (let attempt = 0; attempt < TRIES; attempt++) {
    const value = bits()
    if (value === null) break
    if (value < FAIR) return (value % SIDES) + 1
  }
  return 1 + Math.floor(Math.random() * SIDES)
}

/** The face that the address asks for, to look at a splash of one's choice. */
export function askedFace(search: string): number | null {
  const asked = new URLSearchParams(search).get('splash-roll') ?? ''
  const face = /^\d{1,2}$/.test(asked) ? Number(asked) : 0
  return face >= 1 && face <= SIDES ? face : null
}

/** The faces that come up while the die rolls. The last one stays. */
export function rollSequence(face: number): number[] {
  const step = 7 + (face % 3) * 2
  return Array.from({ length: SHOWN }, (_, at) =>
    at === SHOWN - 1 ? face : (face + at * step) % SIDES || SIDES,
  )
}

export interface DiePlace {
  /** From where it comes to rest, in hundredths of the window's shorter side. */
  x: number
  y: number
  opacity: number
  /** In degrees. */
  turn: number
  scale: number
  /** Which face of the sequence shows. */
  at: number
}

/** Where the die is after this share of its roll. In the folding splash it comes from further away. */
export function rollingDie(progress: number, fold: boolean): DiePlace {
  const slowing = 1 - (1 - progress) ** 3
  return {
    x: 46 * (slowing - 1) * (fold ? 1.5 : 1),
    y: Math.sin(progress * Math.PI) * (fold ? -26 : -16),
    opacity: Math.min(1, 4 * progress),
    turn: (1 - slowing) * 360 * (fold ? 3.2 : 2.1),
    scale: 0.55 + 0.45 * slowing,
    at: Math.min(SHOWN - 1, Math.floor(progress * SHOWN)),
  }
}
