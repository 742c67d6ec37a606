// One page of the browser, as the app sees it: what it would do is asked of the app's judges first.
import { EventEmitter } from 'node:events'
import type { Milliseconds } from '../../protocol/basics.ts'
import { keepKeys, standBeside } from './beside.ts'
import { serveBridge, tell } from './bridge.ts'
import { makeNavigation } from './navigation.ts'
import { quietly, type Session } from './pipe.ts'
import type { Detail, KeyPress, Page, PageEvent, Question, WindowOptions } from './shell.ts'
import { system } from './system/system.ts'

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

/** A page that misses two in a row has stopped answering. */
const PING_MS: Milliseconds = 10_000

export function makePage(around: Surroundings, { preferences }: WindowOptions): BrowserPage {
  const events = new EventEmitter()
  const keys: { some: KeyPress[]; pressed: () => void }[] = []
  let opens: Parameters<Page['onOpen']>[0] = () => 'refuse'
  let navigates: Parameters<Page['onNavigate']>[0] = () => false
  let leaving: Question | null = null
  /** The kind of dialog that the browser shows for the page, which answers nobody meanwhile. */
  let dialog = ''
  /** The app's own question has been put, and then answered by leaving. */
  let asked = false
  let sure = false
  let popup = ''
  let expected = false
  let arrive = (_: { session: Session; target: string }) => {}
  const there: BrowserPage['there'] = new Promise((resolve) => {
    arrive = resolve
  })

  const navigation = makeNavigation({
    navigates: (from, to) => navigates(from, to),
    loaded: () => page.emit('loaded'),
    failed: (detail) => page.emit('failed', detail),
  })

  function watchOpening(session: Session): void {
    session.on('Page.windowOpen', ({ url }) => {
      popup = url
    })
    // A link opened beside the page, by a key or the middle button.
    session.on('Page.frameRequestedNavigation', ({ url, disposition }) => {
      if (disposition !== 'newTab' && disposition !== 'newWindow') return
      const options = opens(url)
      if (options !== 'refuse') around.openAnew(url, options)
    })
  }

  function answerDialogs(session: Session): void {
    const answer = (accept: boolean) =>
      quietly(session.send('Page.handleJavaScriptDialog', { accept }))
    session.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) sure = false
    })
    session.on('Page.javascriptDialogClosed', ({ result }) => {
      if (dialog === 'beforeunload' && !result && !leaving) around.onStay()
      dialog = ''
    })
    session.on('Page.javascriptDialogOpening', async ({ type }) => {
      dialog = type
      const blocked = type === 'beforeunload'
      if (!blocked || !leaving) {
        if (!system.hasScreen()) answer(blocked)
        return
      }
      const to = navigation.leavingFor()
      answer(sure)
      if (sure || asked) return
      // While the browser asks, no window takes a key or a click. So it is sent away, and what it asked about is done
      // again once somebody has answered.
      if (to?.byPage && !navigates(navigation.address(), to.url)) return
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
      if (dialog) return
      missed += 1
      if (missed === 3) page.emit('hung')
      if (missed > 1) return
      await session.send('Runtime.evaluate', { expression: '0' }).catch(() => clearInterval(ping))
      missed = 0
    }, PING_MS)
    ping.unref()
  }

  const page: BrowserPage = {
    url: navigation.address,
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
      expected = true
      navigation.expect(url)
    },
    load: async (url) => navigation.load((await there).session, url),
    async attach(session, target) {
      navigation.watch(session, target)
      watchOpening(session)
      answerDialogs(session)
      const { bridge } = preferences
      const go = () => session.send('Runtime.runIfWaitingForDebugger')
      // An empty window may show its colour at once.
      if (!expected) quietly(go())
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
      await go()
      watchPulse(session)
      arrive({ session, target })
    },
  }
  return page
}
