import type { Milliseconds } from '../../protocol/basics.ts'

const SHOWN_FOR: Milliseconds = 1700
const LIFTING: Milliseconds = 950

const HURRIES = ['pointerdown', 'keydown', 'wheel']

/** The panel over everything lifts by itself, or as soon as somebody does anything. */
export function openingPanel(): void {
  const panel = document.getElementById('opening')
  if (!panel) return
  const lift = () => {
    clearTimeout(waiting)
    for (const event of HURRIES) removeEventListener(event, lift)
    panel.classList.add('lifting')
    setTimeout(() => panel.remove(), LIFTING)
  }
  const waiting = setTimeout(lift, SHOWN_FOR)
  for (const event of HURRIES) addEventListener(event, lift, { passive: true, once: true })
}
