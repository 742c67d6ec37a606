// What the splash shows, drawn in the colours of the page.
import { memo } from 'react'

const HEXAGON = 'M50 3 91 26.5v47L50 97 9 73.5v-47z'

/** The sign of the house. */
export const Mark = memo(function Mark() {
  return (
    <svg className="splash-mark" aria-hidden="true" viewBox="0 0 100 100">
      <path d={HEXAGON} />
      <path d="M50 26 73 66H27z" />
    </svg>
  )
})

export const Die = memo(function Die({ face }: { face: number }) {
  return (
    <svg aria-hidden="true" viewBox="0 0 100 100">
      <path className="splash-gold" d={HEXAGON} />
      <path className="splash-inner" d="M50 13 82 31.5v37L50 87 18 68.5v-37z" />
      <text x="50" y="51" textAnchor="middle" dominantBaseline="central">
        {face}
      </text>
    </svg>
  )
})

/** Its bell points to the right. */
export const Trumpet = memo(function Trumpet() {
  return (
    <svg className="splash-trumpet" aria-hidden="true" viewBox="0 0 160 80">
      <path d="M6 25v14M8 32h104" />
      <path d="M44 32v20a9 9 0 0 0 9 9h34a9 9 0 0 0 9-9V32" />
      <path d="M58 22v44M70 22v44M82 22v44M54 20h8M66 20h8M78 20h8" />
      <path className="splash-gold" d="M108 28c22 0 34-7 44-22v52c-10-15-22-22-44-22z" />
    </svg>
  )
})

export const Thumb = memo(function Thumb() {
  return (
    <svg className="splash-thumb" aria-hidden="true" viewBox="0 0 100 100">
      <rect x="6" y="16" width="16" height="44" rx="4" />
      <path d="M28 20c6-5 12-7 20-7h28a8 8 0 0 1 5 14 8 8 0 0 1 4 13 8 8 0 0 1-3 13 7 7 0 0 1-6 9H58c3 9 4 18 0 26-3 6-12 5-12-2 0-12-6-22-18-29z" />
      <path d="M64 27h17M66 40h19M64 53h18" />
    </svg>
  )
})
