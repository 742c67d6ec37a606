import { part } from '../../../../ground/browser/elements.ts'
import { startDownload } from '../../../../ground/browser/start-download.ts'
import type { Milliseconds } from '../../../../protocol/basics.ts'

/** By then the browser has asked for the file, or never will. */
const UNDER_WAY: Milliseconds = 1500
const CLOSING: Milliseconds = 300

const start = document.currentScript?.dataset.start
const close = part('close', HTMLButtonElement)

function underWay(): void {
  part('line', HTMLElement).textContent = 'Your download has started.'
  part('ring', HTMLElement).remove()
  for (const id of ['again', 'steps', 'close'])
    document.getElementById(id)?.removeAttribute('hidden')
}

/** A browser closes only what a page has opened. */
function stillOpen(): void {
  if (history.length > 1) history.back()
  else {
    close.textContent = 'You can close this tab.'
    close.disabled = true
  }
}

if (start) {
  startDownload(start)
  setTimeout(underWay, UNDER_WAY)
  close.addEventListener('click', () => {
    window.close()
    setTimeout(stillOpen, CLOSING)
  })
}
