// One page of the browser, as the app sees it: what it would do is asked of the app's judges first.
import { EventEmitter } from 'node:events'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { keepKeys, standBeside } from './beside.ts'
import { serveBridge, tell } from './bridge.ts'
import { headless } from './browser.ts'
import { quietly, type Session } from './pipe.ts'
import type { Detail, KeyPress, Page, PageEvent, Question, WindowOptions } from './shell.ts'

/** What a page needs of the shell around it. */
export interface Surroundings {
  answer(from: Page, channel: string, sent: unknown[]): unknown
  ask(asked: Question, from: Session): Promise<number>
  /** Somebody stays on a page that they were leaving. */
  onStay(): void
  openAnew(url: string, options: WindowOptions): void
  toggleDevTools(target: string): Promise<void>
}

export interface BrowserPage extends Page {
  /** Makes this the page of a target that waits to be let go. */
  attach(session: Session, target: string): Promise<void>
  /** Its target, once there is one. */
  there: Promise<{ session: Session; target: string }>
  load(url: string): Promise<void>
  /** Lets the page come from this address, which somebody else loads. */
  expect(url: string): void
  /** What the page has just asked to open, and what its judge says to that. */
  popup(): { url: string; options: WindowOptions | 'refuse' }
  emit(event: PageEvent, detail?: Detail): void
}

/** What a window shows until there is a page. */
export const BLANK = 'data:text/html,'

/** A page that misses two in a row has stopped answering. */
const PING_MS: Milliseconds = 10_000

/** As the browser writes it, who asks its servers for no fragment. */
const plain = (url: string) => (URL.canParse(url) ? new URL(url).href : url).replace(/#.*/, '')

export function makePage(around: Surroundings, { preferences }: WindowOptions): BrowserPage {
  const events = new EventEmitter()
  const keys: { some: KeyPress[]; pressed: () => void }[] = []
  let opens: Parameters<Page['onOpen']>[0] = () => 'refuse'
  let navigates: Parameters<Page['onNavigate']>[0] = () => false
  let leaving: Question | null = null
  let address = ''
  /** What the app itself loads here, until it has come or failed. */
  let loading = ''
  let arrived = false
  let strayed = false
  /** What couldn't be loaded. The browser goes on trying, and nobody is told of that again. */
  let broken = ''
  /** Where the page is being led, if anywhere: it may want to keep somebody on the way. */
  let heading: { url: string; byPage: boolean } | null = null
  /** The page shows a dialog of the browser's, and answers nobody meanwhile. */
  let talking = false
  /** The app's own question has been put, and then answered by leaving. */
  let asked = false
  let sure = false
  let popup = ''
  let arrive = (_: { session: Session; target: string }) => {}
  const there: BrowserPage['there'] = new Promise((resolve) => {
    arrive = resolve
  })

  function fail(url: string, fault: string): void {
    if (broken === plain(url)) return
    broken = plain(url)
    const code = fault.replace('net::', '')
    const description = code.replace('ERR_', '').replaceAll('_', ' ').toLowerCase()
    page.emit('failed', { url, description, code })
  }

  function watchNavigation(session: Session, target: string): void {
    session.on('Fetch.requestPaused', ({ requestId, request, frameId, redirectedRequestId }) => {
      const own = request.url === loading && !redirectedRequestId
      if (frameId !== target || own || navigates(loading || address, request.url)) {
        return quietly(session.send('Fetch.continueRequest', { requestId }))
      }
      strayed = true
      quietly(session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }))
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId || frame.url.startsWith(BLANK)) return
      address = frame.unreachableUrl ?? frame.url
      heading = null
      sure = false
      if (frame.unreachableUrl) return fail(address, 'ERR_NO_ANSWER')
      broken = ''
      arrived = loading !== ''
      loading = ''
    })
    session.on('Page.loadEventFired', () => {
      if (!address || broken) return
      // Nobody goes back from one table to another.
      if (arrived) quietly(session.send('Page.resetNavigationHistory'))
      arrived = false
      page.emit('loaded')
    })
    session.on('Page.windowOpen', ({ url }) => {
      popup = url
    })
    session.on('Page.frameStartedNavigating', ({ frameId, url }) => {
      if (frameId === target) heading = { url, byPage: false }
    })
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === target) heading = null
    })
    session.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
      if (disposition === 'currentTab' && frameId === target) heading = { url, byPage: true }
      // A link opened beside the page, by a key or the middle button.
      if (disposition !== 'newTab' && disposition !== 'newWindow') return
      const options = opens(url)
      if (options !== 'refuse') around.openAnew(url, options)
    })
  }

  function answerDialogs(session: Session): void {
    const answer = (accept: boolean) =>
      quietly(session.send('Page.handleJavaScriptDialog', { accept }))
    session.on('Page.javascriptDialogClosed', ({ result }) => {
      talking = false
      if (!result && !leaving) around.onStay()
    })
    session.on('Page.javascriptDialogOpening', async ({ type }) => {
      talking = true
      const blocked = type === 'beforeunload'
      if (!blocked || !leaving) {
        if (headless()) answer(blocked)
        return
      }
      answer(sure)
      if (sure || asked) return
      // While the browser asks, no window takes a key or a click. So it is sent away, and what it asked about is done
      // again once somebody has answered.
      const to = heading
      heading = null
      if (to?.byPage && !navigates(address, to.url)) return
      asked = true
      const place = await around.ask(leaving, session)
      asked = false
      if (place === leaving.cancel) return around.onStay()
      sure = true
      if (to) page.load(to.url)
      else quietly(session.send('Page.close'))
    })
  }

  function watchPulse(session: Session): void {
    let missed = 0
    const ping = setInterval(async () => {
      if (talking) return
      missed += 1
      if (missed === 3) page.emit('hung')
      if (missed > 1) return
      await session.send('Runtime.evaluate', { expression: '0' }).catch(() => clearInterval(ping))
      missed = 0
    }, PING_MS)
    ping.unref()
  }

  const page: BrowserPage = {
    url: () => address,
    there,
    send: (channel, value) => void there.then(({ session }) => tell(session, { channel, value })),
    async run(script) {
      const { session } = await there
      const { result, exceptionDetails: fault } = await session.send('Runtime.evaluate', {
        expression: script,
        awaitPromise: true,
        returnByValue: true,
      })
      if (fault) throw new Error(fault.exception?.description ?? fault.text)
      return result.value
    },
    toggleDevTools: () => void quietly(there.then(({ target }) => around.toggleDevTools(target))),
    onOpen(judge) {
      opens = judge
    },
    onNavigate(judge) {
      navigates = judge
    },
    // No page of a browser can embed another page view.
    onEmbed() {},
    confirmLeaving(asked) {
      leaving = asked
    },
    onKey(some, pressed) {
      keys.push({ some, pressed })
    },
    on: (event, listener) => void events.on(event, listener),
    emit: (event, detail = {}) => void events.emit(event, detail),
    popup() {
      const url = popup
      popup = ''
      return { url, options: opens(url) }
    },
    expect(url) {
      loading = plain(url)
    },
    async load(url) {
      const { session } = await there
      page.expect(url)
      const own = loading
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
    async attach(session, target) {
      watchNavigation(session, target)
      answerDialogs(session)
      const { bridge } = preferences
      // All of it has to be in place before anything loads: what comes too late is missing from that page.
      await Promise.all([
        session.send('Page.enable'),
        session.send('Runtime.enable'),
        session.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
        // A page that was loaded ahead would take this one's place without being asked about.
        session.send('Page.setPrerenderingAllowed', { isAllowed: false }),
        standBeside(session, (number) => keys[number]?.pressed()),
        ...keys.map(({ some }, number) => keepKeys(session, some, number)),
        bridge &&
          serveBridge(session, bridge, {
            answer: (channel, sent) => around.answer(page, channel, sent),
            failed: (description) => page.emit('bridge-failed', { description, url: bridge }),
          }),
      ])
      await session.send('Runtime.runIfWaitingForDebugger')
      watchPulse(session)
      arrive({ session, target })
    },
  }
  return page
}
