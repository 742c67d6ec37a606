// After an update, the server no longer has the parts of this page that weren't opened yet. So the page loads itself
// anew, once nothing would be lost by it.
import { keepInTab, readOfTab } from '../stored/this-tab.ts'
import { hasUnsent } from './unsent.ts'

const LOOK_AGAIN_MS = 1000
const KEY = 'quorvell:loaded-for'

/** Its name changes with every build. */
const scriptOf = (page: Document) =>
  page.querySelector('script[type=module]')?.getAttribute('src') ?? null

let waiting = false

/** Asks the server that sent this page, which for whoever came by a code isn't the GM's. */
export async function loadAnewIfNewer(): Promise<void> {
  const html = await fetch('/index.html', { cache: 'no-store' })
    .then((answer) => (answer.ok ? answer.text() : ''))
    .catch(() => '')
  const now = scriptOf(new DOMParser().parseFromString(html, 'text/html'))
  if (waiting || now === null || now === scriptOf(document)) return
  // Something on the way may go on handing out the old page.
  if (readOfTab(KEY) === now) return
  waiting = true
  const look = setInterval(() => {
    if (hasUnsent()) return
    clearInterval(look)
    keepInTab(KEY, now)
    location.reload()
  }, LOOK_AGAIN_MS)
}

/** Whether that has just happened. Answered once. */
export function hasLoadedAnew(): boolean {
  const done = readOfTab(KEY) === scriptOf(document)
  if (done) keepInTab(KEY, '')
  return done
}
