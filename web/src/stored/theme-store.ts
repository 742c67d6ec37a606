import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { readStored, store } from './storage.ts'

const KEY = 'quorvell:theme'
const MODES = ['system', 'dark', 'light'] as const
const LIGHT = '(prefers-color-scheme: light)'
const BAR = { light: '#f4efe6', dark: '#100e15' }

export type ThemeMode = (typeof MODES)[number]
export type Theme = 'dark' | 'light'

const isMode = (value: unknown): value is ThemeMode => MODES.some((mode) => mode === value)

function readTheme(): ThemeMode {
  const stored = readStored(KEY)
  return isMode(stored) ? stored : 'system'
}

/** One for the page, whose bars and panels may each show a button for it. */
const chosen = createStore<{ mode: ThemeMode }>(() => ({ mode: readTheme() }))
export const useTheme = () => useStore(chosen).mode

export function systemScheme(): Theme {
  return matchMedia(LIGHT).matches ? 'light' : 'dark'
}

export function applyTheme(mode: ThemeMode): Theme {
  const theme = mode === 'system' ? systemScheme() : mode
  document.documentElement.dataset.theme = theme
  document.querySelector('meta[name="theme-color"]')?.setAttribute('content', BAR[theme])
  return theme
}

export function saveTheme(mode: ThemeMode): Theme {
  store(KEY, mode)
  chosen.setState({ mode })
  return applyTheme(mode)
}

/** Turns the page light or dark with the system, whether a button for it is in sight or not. */
export function followScheme(): void {
  const follow = () => applyTheme(chosen.getState().mode)
  // Where nothing may be stored, the page's own script has chosen none.
  follow()
  matchMedia(LIGHT).addEventListener('change', follow)
}

/** Round and round: system, dark, light. */
export function nextTheme(mode: ThemeMode): ThemeMode {
  return MODES[(MODES.indexOf(mode) + 1) % MODES.length] ?? 'system'
}

export const THEME_LABELS: Record<ThemeMode, string> = {
  system: 'Match my system',
  dark: 'Dark',
  light: 'Light',
}
