// Where a page is and where it is going. Whatever it wants to load by itself is judged first.
import { reasonOf } from '../../ground/input/reason.ts'
import { quietly, type Session } from './pipe.ts'
import type { Detail } from './shell.ts'

export interface Owner {
  /** A link or a redirect. */
  navigates(from: string, to: string): boolean
  loaded(): void
  failed(detail: Detail): void
}

export interface Navigation {
  address(): string
  /** Lets the page come from this address, whoever loads it. */
  expect(url: string): void
  load(session: Session, url: string): Promise<void>
  watch(session: Session, target: string): void
  /** What the page is just leaving for; null when its window is closing. */
  leavingFor(): { url: string; byPage: boolean } | null
}

/** What a window shows until there is a page. */
export const BLANK = 'data:text/html,'

/** As the browser writes it, also the letter of a Windows drive. It asks no server for a fragment. */
const plain = (url: string) =>
  (URL.canParse(url) ? new URL(url).href : url)
    .replace(/#.*/, '')
    .replace(/^file:\/\/\/[a-z]:/, (start) => start.replace(/.:$/, (drive) => drive.toUpperCase()))

export function makeNavigation({ navigates, loaded, failed }: Owner): Navigation {
  let address = ''
  /** What the app itself loads, until it has come or failed. */
  let loading = ''
  let arrived = false
  let strayed = false
  /** What couldn't be loaded. The browser goes on trying, and nobody is told of that again. */
  let broken = ''
  let heading: ReturnType<Navigation['leavingFor']> = null

  function fail(url: string, fault: string): void {
    if (broken === plain(url)) return
    broken = plain(url)
    const code = fault.replace('net::', '')
    const description = code.replace('ERR_', '').replaceAll('_', ' ').toLowerCase()
    failed({ url, description, code })
  }

  return {
    address: () => address,
    leavingFor: () => heading,
    expect(url) {
      loading = plain(url)
    },

    async load(session, url) {
      const own = plain(url)
      loading = own
      strayed = false
      if (broken === own) broken = ''
      const fault = await session.send('Page.navigate', { url }).then(
        ({ errorText }) => errorText,
        (why) => reasonOf(why),
      )
      // What was cut short by the next address has not failed.
      if (!fault || loading !== own) return
      loading = ''
      if (fault !== 'net::ERR_ABORTED') fail(url, fault)
      else if (strayed) fail(url, 'ERR_LEADS_ELSEWHERE')
    },

    watch(session, target) {
      session.on('Fetch.requestPaused', ({ requestId, request, frameId, redirectedRequestId }) => {
        const own = request.url === loading && !redirectedRequestId
        if (frameId !== target || own || navigates(loading || address, request.url)) {
          return quietly(session.send('Fetch.continueRequest', { requestId }))
        }
        strayed = true
        quietly(session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }))
      })
      session.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
        if (frameId === target && disposition === 'currentTab') heading = { url, byPage: true }
      })
      session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
        if (frameId === target) heading = { url, byPage: false }
      })
      session.on('Page.frameStoppedLoading', ({ frameId }) => {
        if (frameId === target) heading = null
      })
      session.on('Page.frameNavigated', ({ frame }) => {
        if (frame.id !== target || frame.url.startsWith(BLANK)) return
        heading = null
        address = frame.unreachableUrl ?? frame.url
        if (frame.unreachableUrl) return fail(address, 'ERR_NO_ANSWER')
        broken = ''
        arrived = loading !== ''
        loading = ''
      })
      session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
        if (frameId === target) address = url
      })
      session.on('Page.loadEventFired', () => {
        if (!address || broken) return
        // Nobody goes back from one table to another.
        if (arrived) quietly(session.send('Page.resetNavigationHistory'))
        arrived = false
        loaded()
      })
    },
  }
}
