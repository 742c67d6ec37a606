// The symbols and colours that a GM gives new tokens. A table stores only a symbol's key, so keys stay as they are.
import type { ReactNode } from 'react'

interface Art {
  key: string
  name: string
  /** On a square of 24 units, in the colour of the text; details are cut out in `CUT`. */
  art: ReactNode
}

const CUT = '#0b0910'

export const TokenArt: readonly Art[] = [
  {
    key: 'sword',
    name: 'Sword',
    art: (
      <>
        <path d="M22 2l-.9 4.4L10.7 16.8l-3.5-3.5L17.6 2.9z" />
        <path d="M5.9 10.9l7.2 7.2-1.7 1.7-7.2-7.2z" />
        <path d="M6.9 15.1l2 2-3.1 3.1-2-2z" />
        <circle cx="3.9" cy="20.1" r="2" />
      </>
    ),
  },
  {
    key: 'shield',
    name: 'Shield',
    art: (
      <>
        <path d="M12 1.8l8.8 2.7v6.7c0 5.3-3.5 9.1-8.8 11-5.3-1.9-8.8-5.7-8.8-11V4.5z" />
        <path d="M12 4.6v14.8M6 9.6h12" stroke={CUT} strokeWidth="2" />
      </>
    ),
  },
  {
    key: 'axe',
    name: 'Axe',
    art: (
      <g transform="translate(-1 .6) rotate(38 12 12)">
        <rect x="10.7" y="1" width="2.6" height="22" rx="1.2" />
        <path d="M13 4.6c3 .1 5.3-.8 7-2.6 1.7 4 1.7 8.2 0 12.2-1.7-1.8-4-2.7-7-2.6z" />
        <path d="M11 5.5L6.4 8.1 11 10.7z" />
      </g>
    ),
  },
  {
    key: 'bow',
    name: 'Bow',
    art: (
      <>
        <path d="M4.5 1.5C13 2.5 21.5 11 22.5 19.5l-3.2.6C17.5 12.3 11.7 6.5 3.9 4.7z" />
        <path d="M5.2 3.7L6.5 17.5l13.8 1.3" fill="none" stroke="currentColor" strokeWidth="1.2" />
        <path d="M3.5 20.5L18.5 5.5" stroke="currentColor" strokeWidth="2.2" />
        <path d="M22.5 1.5l-1.8 7.2-5.4-5.4z" />
      </>
    ),
  },
  {
    key: 'staff',
    name: 'Staff',
    art: (
      <>
        <path d="M3.3 19.3L12 9.9l2.1 2.1-9.4 8.7a1 1 0 0 1-1.4-1.4z" />
        <path
          d="M11.4 10.5C9.6 6.3 12.5 1.7 17 1.7M13.5 12.6c4.2 1.8 8.8-1.1 8.8-5.6"
          fill="none"
          stroke="currentColor"
          strokeWidth="2"
          strokeLinecap="round"
        />
        <circle cx="16.8" cy="7.2" r="3.2" />
      </>
    ),
  },
  {
    key: 'skull',
    name: 'Skull',
    art: (
      <>
        <path d="M12 2c-5.2 0-9 3.5-9 8.3 0 2.9 1.4 5 3.6 6.3v3.2c0 1.1.8 1.9 1.9 1.9h7c1.1 0 1.9-.8 1.9-1.9v-3.2c2.2-1.3 3.6-3.4 3.6-6.3C21 5.5 17.2 2 12 2z" />
        <g fill={CUT}>
          <circle cx="8.3" cy="10.8" r="2.3" />
          <circle cx="15.7" cy="10.8" r="2.3" />
          <path d="M12 13l1.5 2.9h-3z" />
          <path d="M9.5 18.3h1v3.4h-1zM13.5 18.3h1v3.4h-1z" />
        </g>
      </>
    ),
  },
  {
    key: 'fang',
    name: 'Fangs',
    art: (
      <path d="M2 4.8c6.7-2.7 13.3-2.7 20 0l-.9 4.3-2.3-.2L16.4 21.5 13.3 8.6a17 17 0 0 0-2.6 0L7.6 21.5 5.2 8.9l-2.3.2z" />
    ),
  },
  {
    key: 'claw',
    name: 'Claw',
    art: (
      <path d="M8.3 3.5C8.8 10 6.9 16 2.2 21.5 4.3 15.4 5.1 9.9 4.7 4.6zM15 2c.6 7.5-1.6 14.3-6.8 20.2 2.2-6.6 3-12.9 2.6-19.1zM21.6 3.5c.5 6.5-1.4 12.5-6.1 18 2.1-6.1 2.9-11.6 2.5-16.9z" />
    ),
  },
  {
    key: 'wing',
    name: 'Wing',
    art: (
      <path d="M2.5 21.5C2.4 10.5 9 3.5 22 2.5c-.5 2.7-1.7 4.8-3.7 6.3.9.2 1.7.1 2.5-.2-1 2.7-2.9 4.5-5.6 5.4.8.4 1.6.5 2.4.3-2 2.6-4.7 3.9-8.1 3.9-2.8.1-5 1.2-7 3.3z" />
    ),
  },
  {
    key: 'eye',
    name: 'Eye',
    art: (
      <>
        <path d="M1.2 12C4.3 6.8 7.9 4.4 12 4.4s7.7 2.4 10.8 7.6c-3.1 5.2-6.7 7.6-10.8 7.6S4.3 17.2 1.2 12z" />
        <circle cx="12" cy="12" r="4.6" fill={CUT} />
        <circle cx="13.5" cy="10.5" r="1.5" />
      </>
    ),
  },
  {
    key: 'flame',
    name: 'Flame',
    art: (
      <>
        <path d="M12.7 1.5c.5 3.9 6.8 6.7 6.8 13 0 4.6-3.1 8-7.5 8s-7.5-3.2-7.5-7.6c0-3.1 1.6-5.1 3-6.9.2 1.5.9 2.6 2 3.2-.3-3.6.8-7.2 3.2-9.7z" />
        <path
          d="M12.3 13c1.7 1.6 2.7 2.9 2.7 4.6 0 1.8-1.2 3-3 3s-3-1.2-3-3c0-1.7 2-2.8 3.3-4.6z"
          fill={CUT}
        />
      </>
    ),
  },
  {
    key: 'drop',
    name: 'Drop',
    art: (
      <>
        <path d="M12 1.5c3.8 5 7.5 8.9 7.5 13.4a7.5 7.5 0 0 1-15 0C4.5 10.4 8.2 6.5 12 1.5z" />
        <path
          d="M8 14.8c0 2.2 1.5 3.8 3.6 4.1"
          fill="none"
          stroke={CUT}
          strokeWidth="1.8"
          strokeLinecap="round"
        />
      </>
    ),
  },
  {
    key: 'leaf',
    name: 'Leaf',
    art: (
      <>
        <path d="M21.5 2.5c1.2 9.5-2 17-9.8 17.3-2 .1-3.8-.5-5.2-1.7l-2.3 3.5-1.9-1.3 2.5-3.7C1.2 9 9.5 3.2 21.5 2.5z" />
        <path d="M6.8 17.4c2.3-3.7 5.4-6.9 9.3-9.6" fill="none" stroke={CUT} strokeWidth="1.5" />
      </>
    ),
  },
  {
    key: 'gear',
    name: 'Gear',
    art: (
      <>
        <circle cx="12" cy="12" r="7.5" />
        <circle
          cx="12"
          cy="12"
          r="9"
          fill="none"
          stroke="currentColor"
          strokeWidth="3.6"
          strokeDasharray="3.534"
        />
        <circle cx="12" cy="12" r="3.2" fill={CUT} />
      </>
    ),
  },
  {
    key: 'crown',
    name: 'Crown',
    art: (
      <>
        <path d="M2.6 7.5l5 3.9L12 4.5l4.4 6.9 5-3.9L19.5 17h-15zM4.5 18.5h15V21h-15z" />
        <circle cx="12" cy="3.7" r="1.7" />
        <circle cx="2.6" cy="6.8" r="1.5" />
        <circle cx="21.4" cy="6.8" r="1.5" />
      </>
    ),
  },
  {
    key: 'star',
    name: 'Star',
    art: <path d="M12 1.3l3.2 7.1 7.7.8-5.8 5.2 1.7 7.6L12 18.1 5.2 22l1.7-7.6L1.1 9.2l7.7-.8z" />,
  },
]

const BY_KEY = new Map(TokenArt.map((entry) => [entry.key, entry]))

export const tokenColours = [
  '#c0503f',
  '#e08a3c',
  '#d4a932',
  '#7fb069',
  '#3f9e8c',
  '#4f86c6',
  '#7a6bd0',
  '#c65fa8',
  '#9a8c7a',
  '#cfc6de',
]

export const hasArt = (symbol: string | null): symbol is string =>
  symbol !== null && BY_KEY.has(symbol)

/** Nothing for a key that isn't known here: a table may store any. */
export function TokenSymbol({
  symbol,
  className = 'token-symbol',
}: {
  symbol: string
  className?: string
}) {
  const known = BY_KEY.get(symbol)
  return known ? (
    <svg
      className={className}
      viewBox="0 0 24 24"
      fill="currentColor"
      aria-hidden="true"
      focusable="false"
    >
      {known.art}
    </svg>
  ) : null
}
