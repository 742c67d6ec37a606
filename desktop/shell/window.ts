// A window around a page of the browser.
import { EventEmitter } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type { Protocol } from 'devtools-protocol'
import type { Milliseconds } from '../../protocol/basics.ts'
import type { BrowserPage } from './page.ts'
import type { Session } from './pipe.ts'
import type { Size, Window, WindowOptions } from './shell.ts'
import { system } from './system/system.ts'

export interface BrowserWindow extends Window {
  page: BrowserPage
  /** In the middle of another window, or else of the screen. */
  center(over?: Session): void
  /** The browser has closed it. */
  gone(): void
}

type Bounds = Protocol.Browser.Bounds
interface Frame {
  session: Session
  windowId: number
  bounds: Bounds
  set(bounds: Bounds): Promise<unknown>
}

/** A window manager needs a moment to give a window its state. */
const TRIES = 20
const BETWEEN_MS: Milliseconds = 50
/** As high as they get: nobody tells. */
const TITLE_BAR = 40

async function frameOf(session: Session): Promise<Frame> {
  const { windowId, bounds } = await session.send('Browser.getWindowForTarget')
  const set = (bounds: Bounds) => session.send('Browser.setWindowBounds', { windowId, bounds })
  return { session, windowId, bounds, set }
}

async function madeNormal(found: Frame): Promise<Frame> {
  let frame = found
  if (frame.bounds.windowState !== 'normal') await frame.set({ windowState: 'normal' })
  for (let tries = 0; frame.bounds.windowState !== 'normal' && tries < TRIES; tries += 1) {
    await wait(BETWEEN_MS)
    frame = await frameOf(frame.session)
  }
  return frame
}

export function makeWindow(page: BrowserPage, { width, height }: WindowOptions): BrowserWindow {
  const events = new EventEmitter()
  let destroyed = false
  let fills = false
  let last: Promise<unknown> = Promise.resolve()

  /** One change after the other, each by what the window is then. The window system has the last word on all of it. */
  function change(step: (frame: Frame) => Promise<unknown>): void {
    last = Promise.all([page.there, last])
      .then(async ([{ session }]) => step(await frameOf(session)))
      .catch(() => {})
  }
  /** The browser resizes no window that fills the screen, and makes none of these of another. */
  const fromNormal = (step: (frame: Frame) => Promise<unknown>) =>
    change(async (frame) => step(await madeNormal(frame)))

  function fill(windowState: 'maximized' | 'fullscreen'): void {
    fills = true
    change(async (frame) => {
      if (frame.bounds.windowState === windowState) return
      await (await madeNormal(frame)).set({ windowState })
    })
  }

  change(async (frame) => {
    // The browser opens it as it was the last time. If it is to fill the screen again, there's no need to shrink it.
    if (fills && frame.bounds.windowState !== 'normal') return
    const screen = system.hasScreen() ? await screenOf(frame.session) : null
    await (await madeNormal(frame)).set({
      width: Math.min(width, screen?.width ?? width),
      height: Math.min(height, screen ? screen.height - TITLE_BAR : height),
    })
  })

  const window: BrowserWindow = {
    page,
    load: (url) => void page.load(url),
    loadFile: (path) => window.load(pathToFileURL(system.readable(path)).href),
    focus: () => change(({ session }) => session.send('Page.bringToFront')),
    restore: () =>
      change(async ({ bounds, set }) => {
        if (bounds.windowState === 'minimized') await set({ windowState: 'normal' })
      }),
    maximize: () => fill('maximized'),
    fullScreen: () => fill('fullscreen'),
    contentSize: (width, height) =>
      fromNormal(({ session, windowId }) =>
        session.send('Browser.setContentsSize', { windowId, width, height }),
      ),
    center: (over) =>
      fromNormal(async ({ session, bounds: { width = 0, height = 0 }, set }) => {
        const place = over
          ? (await over.send('Browser.getWindowForTarget')).bounds
          : await screenOf(session)
        await set({
          left: Math.round((place.left ?? 0) + ((place.width ?? 0) - width) / 2),
          top: Math.round((place.top ?? 0) + ((place.height ?? 0) - height) / 2),
        })
      }),
    isDestroyed: () => destroyed,
    on: (event, listener) => void events.on(event, listener),
    gone() {
      if (destroyed) return
      destroyed = true
      events.emit('closed')
    },
  }
  return window
}

/** The usable part of the first screen. */
export async function screenOf(session: Session): Promise<Size & { left: number; top: number }> {
  const { screenInfos } = await session.send('Emulation.getScreenInfos')
  const first = screenInfos.find(({ isPrimary }) => isPrimary) ?? screenInfos[0]
  if (!first) throw new Error('There is no screen.')
  const { availLeft: left, availTop: top, availWidth: width, availHeight: height } = first
  return { left, top, width, height }
}
