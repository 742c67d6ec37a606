import type { ReactNode } from 'react'
import {
  nextTheme,
  saveTheme,
  THEME_LABELS,
  type ThemeMode,
  useTheme,
} from '../stored/theme-store.ts'
import { Button } from '../ui/Button.tsx'

export function ThemeToggle() {
  const mode = useTheme()
  const next = nextTheme(mode)
  return (
    <Button
      look="quiet"
      size="icon"
      title={`Theme: ${THEME_LABELS[mode]} — click for ${THEME_LABELS[next]}`}
      aria-label={`Theme: ${THEME_LABELS[mode]}. Click for ${THEME_LABELS[next]}.`}
      onClick={() => saveTheme(next)}
    >
      <svg viewBox="0 0 24 24" width="20" height="20" aria-hidden="true">
        {ICONS[mode]}
      </svg>
    </Button>
  )
}

const ICONS: Record<ThemeMode, ReactNode> = {
  system: (
    <>
      <circle cx="12" cy="12" r="8" fill="none" stroke="currentcolor" strokeWidth="1.8" />
      <path d="M12 4a8 8 0 0 1 0 16z" fill="currentcolor" />
    </>
  ),
  dark: <path d="M19.5 14.6A8 8 0 0 1 9.4 4.5a8 8 0 1 0 10.1 10.1z" fill="currentcolor" />,
  light: (
    <g stroke="currentcolor" strokeWidth="1.8" strokeLinecap="round">
      <circle cx="12" cy="12" r="4" fill="currentcolor" stroke="none" />
      <path d="M12 2.8v2.4M12 18.8v2.4M2.8 12h2.4M18.8 12h2.4M5.5 5.5l1.7 1.7M16.8 16.8l1.7 1.7M5.5 18.5l1.7-1.7M16.8 7.2l1.7-1.7" />
    </g>
  ),
}
