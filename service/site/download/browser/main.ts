// Starts the download for this computer. The browser is asked once more which one it is: what it tells the server is
// often made up, and nobody should get a file that they can't run.
import { fill, make, part } from '../../../../ground/browser/elements.ts'
import { startDownload } from '../../../../ground/browser/start-download.ts'

declare global {
  interface Navigator {
    /** Only some browsers have it, and those are honest there. */
    readonly userAgentData?: { readonly platform: string }
  }
}

const BROWSER_DOES = ' joining a game only needs a browser. Hosting needs a computer.'

const ELSEWHERE = {
  ios: [
    'You can play right here.',
    ` There is no app to install on a phone or tablet, and you do not need one —${BROWSER_DOES}`,
  ],
  mac: [
    'There is no Mac app yet.',
    ' A macOS build has to be made on a Mac and there is not one to build on, so the downloads above are for Windows and Linux. Everything except hosting works in your browser today, and a game that somebody hosts on another computer plays well from a Mac.',
  ],
  android: [
    'You can play right here.',
    ` There is no app for phones, and you do not need one —${BROWSER_DOES}`,
  ],
} as const

function withoutApp(): keyof typeof ELSEWHERE | null {
  const { userAgent, platform, userAgentData } = navigator
  if (/iphone|ipad|ipod/i.test(userAgent)) return 'ios'
  if (/mac/i.test(userAgentData?.platform || platform || userAgent)) return 'mac'
  return /android/i.test(userAgent) ? 'android' : null
}

function begin(address: string): void {
  const state = part('started', HTMLElement)
  state.hidden = false
  fill(
    state,
    'Starting your download… ',
    make('a', { href: address }, 'Didn’t start? Get it here.'),
  )
  startDownload(address)
}

const start = document.currentScript?.dataset.start
const elsewhere = withoutApp()
if (elsewhere) {
  const ways = part('get', HTMLElement)
  ways.classList.add('not-windows')
  ways.prepend(part('browser', HTMLElement))
  const [first, more] = ELSEWHERE[elsewhere]
  const note = part('elsewhere', HTMLElement)
  fill(note, make('b', {}, first), more)
  note.hidden = false
} else if (start) begin(start)
