import type { ReactNode } from 'react'

const faint = { opacity: 0.45 }

const OUTLINES: Record<number, ReactNode> = {
  4: (
    <>
      <path d="M12 3 21.5 20h-19z" />
      <path d="M12 3v17" {...faint} />
    </>
  ),
  6: <rect x="3.5" y="3.5" width="17" height="17" rx="3" />,
  8: (
    <>
      <path d="M12 2 21 12l-9 10L3 12z" />
      <path d="M3 12h18" {...faint} />
    </>
  ),
  10: (
    <>
      <path d="M12 2 21.5 11 12 22 2.5 11z" />
      <path d="M2.5 11 12 14.5 21.5 11" {...faint} />
    </>
  ),
  12: (
    <>
      <path d="M12 2 21.8 9.2 18 21H6L2.2 9.2z" />
      <path d="m12 7.2 4.8 3.5-1.8 5.6H9l-1.8-5.6z" {...faint} />
    </>
  ),
  20: (
    <>
      <path d="M12 1.8 21 7v10l-9 5.2L3 17V7z" />
      <path d="M12 6.6 17 15.4H7z" {...faint} />
      <path d="M12 1.8v4.8M21 17l-4-1.6M3 17l4-1.6" {...faint} />
    </>
  ),
  100: (
    <>
      <circle cx="12" cy="12" r="9.5" />
      <path d="M4 9h16M4 15h16" {...faint} />
    </>
  ),
}

/** The outline of a die, in the colour of the text around it. */
export function DiceIcon({ sides, size = 24 }: { sides: number; size?: number }) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      aria-hidden="true"
      fill="none"
      stroke="currentColor"
      strokeWidth="1.6"
      strokeLinejoin="round"
    >
      {OUTLINES[sides] ?? <circle cx="12" cy="12" r="9.5" />}
    </svg>
  )
}
