// The way back from an address that leads nowhere. It is always the browser's own history: no page of ours is told
// where its visitor came from.
import { part } from '../../../../ground/browser/elements.ts'

const SECONDS = 5
const SIGNS_OF_A_READER = ['keydown', 'pointerdown', 'wheel']

const back = part('back', HTMLButtonElement)
const timer = part('timer', HTMLElement)
const cameFromSomewhere = history.length > 1

function leave(): void {
  if (cameFromSomewhere) history.back()
  else location.assign(part('games', HTMLAnchorElement).href)
}

/** Whoever touches anything is reading, and stays. */
function countDown(): void {
  const to = cameFromSomewhere ? 'back' : 'to the games'
  let left = SECONDS
  const tell = () => {
    timer.textContent = `Taking you ${to} in ${left}…`
  }
  const ticking = setInterval(() => {
    left -= 1
    tell()
    if (left > 0) return
    clearInterval(ticking)
    leave()
  }, 1000)
  const stay = () => {
    clearInterval(ticking)
    timer.textContent = ''
  }
  for (const sign of SIGNS_OF_A_READER) addEventListener(sign, stay, { once: true, passive: true })
  tell()
}

if (!cameFromSomewhere) back.textContent = 'Go to the games'
back.addEventListener('click', leave)
if (document.currentScript?.dataset.bounce === 'yes') countDown()
