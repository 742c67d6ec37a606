import type { Milliseconds } from '../../protocol/basics.ts'
import { make } from './elements.ts'

const SHOWN_FOR: Milliseconds = 4000

let line: HTMLElement | undefined
let hiding: ReturnType<typeof setTimeout> | undefined

/** Says at the foot of the page what went wrong, for a moment. The next one takes its place. */
export function toast(sentence: string): void {
  line ??= make('p', { class: 'toast', role: 'status', popover: 'manual' })
  clearTimeout(hiding)
  // Put in anew, it lies above whatever dialog has opened since, where the browser knows popovers.
  document.body.append(line)
  line.showPopover?.()
  line.textContent = sentence
  hiding = setTimeout(() => line?.remove(), SHOWN_FOR)
}
