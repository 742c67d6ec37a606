// All windows of the app: which page of the browser belongs to which, and what becomes of pages that nobody asked for.
import type { Protocol } from 'devtools-protocol'
import { ask, boxFor } from './box.ts'
import type { Browser } from './browser.ts'
import { BLANK } from './navigation.ts'
import { makePage, type Surroundings } from './page.ts'
import { quietly } from './pipe.ts'
import type { Page, Question, WindowOptions } from './shell.ts'
import { type BrowserWindow, makeWindow } from './window.ts'

export interface Desk {
  /** Without questions, which are no windows of the app's. */
  windows: ReadonlySet<BrowserWindow>
  open(options: WindowOptions): BrowserWindow
  question(asked: Question): Promise<number>
}

interface Owner extends Pick<Surroundings, 'answer' | 'onStay'> {
  browser: Promise<Browser>
  /** Told of every page before it shows anything. */
  onPage(page: Page): void
  /** The last window has closed. */
  onEmpty(): void
}

export function makeDesk({ browser, answer, onStay, onPage, onEmpty }: Owner): Desk {
  const windows = new Set<BrowserWindow>()
  const byTarget = new Map<string, BrowserWindow>()
  /** Opened, and without a target yet, by the address at which it will wait. */
  const awaited = new Map<string, BrowserWindow>()
  /** The developer tools that are open, by the target they look into. */
  const tools = new Map<string, string>()
  let shown = 0

  const around: Surroundings = {
    answer,
    onStay,
    ask: (asked, from) => ask(show(boxFor(asked)), asked, from),
    openAnew: (url, options) => open(options).load(url),
    async toggleDevTools(target) {
      const { send } = await browser
      const targetId = tools.get(target)
      tools.delete(target)
      // Somebody may have closed them meanwhile.
      if (targetId && (await send('Target.closeTarget', { targetId }).catch(() => null))) return
      tools.set(target, (await send('Target.openDevTools', { targetId: target })).targetId)
    },
  }

  function make(options: WindowOptions): BrowserWindow {
    const window = makeWindow(makePage(around, options), options)
    onPage(window.page)
    return window
  }

  function show(options: WindowOptions): BrowserWindow {
    const window = make(options)
    const { title = '', background = 'white' } = options
    const page = `<title>${title}</title><style>:root{background:${background}}</style>`
    shown += 1
    const url = `${BLANK}${encodeURIComponent(page)}#${shown}`
    awaited.set(url, window)
    quietly(browser.then(({ openWindow }) => openWindow(url)))
    return window
  }

  function own(window: BrowserWindow): BrowserWindow {
    windows.add(window)
    window.on('closed', () => {
      windows.delete(window)
      if (!windows.size) onEmpty()
    })
    return window
  }

  const open = (options: WindowOptions) => own(show(options))

  /** Every new page waits for this before it loads anything. */
  function judge(there: Browser, found: Protocol.Target.AttachedToTargetEvent): void {
    const { targetId, type, url, openerId = '', canAccessOpener } = found.targetInfo
    const session = there.session(found.sessionId)
    const settle = (window: BrowserWindow) => {
      byTarget.set(targetId, window)
      quietly(window.page.attach(session, targetId))
    }
    // Developer tools, and pieces of the browser's own.
    if (type !== 'page') return void quietly(session.send('Runtime.runIfWaitingForDebugger'))
    const expected = awaited.get(url)
    awaited.delete(url)
    if (expected) {
      settle(expected)
      return
    }

    const popup = byTarget.get(openerId)?.page.popup()
    const options = popup?.options ?? 'refuse'
    if (popup && options !== 'refuse' && canAccessOpener) {
      const window = own(make(options))
      window.page.expect(popup.url)
      settle(window)
      return
    }
    // Also what the browser opens by keys of its own, such as a new tab. Closed while it still waits, it would freeze
    // the page that opened it; so it goes on, but gets nothing from anywhere.
    quietly(session.send('Fetch.enable', {}))
    quietly(session.send('Runtime.runIfWaitingForDebugger'))
    quietly(there.send('Target.closeTarget', { targetId }))
    if (popup && options !== 'refuse') open(options).load(popup.url)
  }

  async function watch(): Promise<void> {
    const there = await browser
    there.on('Target.attachedToTarget', (found) => judge(there, found))
    there.on('Target.detachedFromTarget', ({ targetId = '' }) => {
      byTarget.get(targetId)?.gone()
      byTarget.delete(targetId)
    })
    there.on('Target.targetCrashed', ({ targetId, status, errorCode }) =>
      byTarget.get(targetId)?.page.emit('gone', { description: status, code: errorCode }),
    )
    // Both before the first window is opened.
    const attach = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }
    quietly(there.send('Target.setAutoAttach', attach))
    quietly(there.send('Target.setDiscoverTargets', { discover: true, filter: [{ type: 'page' }] }))
    await there.ended
    for (const window of [...byTarget.values(), ...windows]) window.gone()
  }
  quietly(watch())

  return {
    windows,
    open,
    question: (asked) => ask(show(boxFor(asked)), asked),
  }
}
