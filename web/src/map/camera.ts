// Holds where the map lies and puts it there. None of it is component state: panning and zooming redraw nothing.
import { type Extent, fitIn, follow, onMap, type Point, type View, zoomBy } from './viewport.ts'

export interface Camera {
  /** Gives it the window and the stage to work on, until the answer is called. */
  attach(window: HTMLElement, stage: HTMLElement): () => void
  /** A map of another size. It is fitted, unless it was moved by hand and `anew` is false. */
  show(extent: Extent, anew: boolean): void
  fit(): void
  /** Lets the next map be fitted, though this one was moved by hand. */
  release(): void
  /** By so many notches of a wheel, round a point of the screen or the middle of the window. */
  zoom(notches: number, at?: Point): void
  follow(before: Point[], after: Point[]): void
  pan(by: Point): void
  /** Brings a piece of the map to the middle of the window, unless it is seen there already. */
  reveal(piece: Element): void
  /** The point of the map under a point of the screen. */
  pointAt(screen: Point): Point
  /** The point of the map in the middle of the window. */
  middle(): Point
}

export function createCamera(): Camera {
  let parts: { window: HTMLElement; stage: HTMLElement } | null = null
  let extent: Extent | null = null
  let view: View = { zoom: 1, x: 0, y: 0 }
  let fitted = 1
  let byHand = false

  function look(next: View): void {
    view = next
    if (!parts || !extent) return
    const { style } = parts.stage
    // Whole pixels, or every line and letter on the map turns soft.
    style.width = `${Math.round(extent.w * view.zoom)}px`
    style.height = `${Math.round(extent.h * view.zoom)}px`
    style.translate = `${Math.round(view.x)}px ${Math.round(view.y)}px`
  }

  function fitNow(): void {
    if (!parts || !extent) return
    const { clientWidth: w, clientHeight: h } = parts.window
    const next = fitIn({ w, h }, extent)
    if (!next) return
    fitted = next.zoom
    byHand = false
    look(next)
  }

  function inWindow({ x, y }: Point): Point {
    const box = parts?.window.getBoundingClientRect()
    return box ? { x: x - box.x, y: y - box.y } : { x, y }
  }

  function pointAt({ x, y }: Point): Point {
    const box = parts?.stage.getBoundingClientRect()
    if (!box?.width || !box.height) return { x: 0, y: 0 }
    return { x: onMap((x - box.x) / box.width), y: onMap((y - box.y) / box.height) }
  }

  function centre(): Point {
    const { clientWidth = 0, clientHeight = 0 } = parts?.window ?? {}
    return { x: clientWidth / 2, y: clientHeight / 2 }
  }

  function moveByHand(next: View): void {
    byHand = true
    look(next)
  }

  function pan(by: Point): void {
    moveByHand({ ...view, x: view.x + by.x, y: view.y + by.y })
  }

  return {
    attach(window, stage) {
      parts = { window, stage }
      const sized = new ResizeObserver(() => {
        if (!byHand) fitNow()
      })
      sized.observe(window)
      return () => {
        sized.disconnect()
        parts = null
      }
    },
    show(next, anew) {
      extent = next
      if (anew || !byHand) {
        byHand = false
        fitNow()
      } else look(view)
    },
    fit: fitNow,
    release() {
      byHand = false
    },
    zoom: (notches, at) => moveByHand(zoomBy(view, notches, at ? inWindow(at) : centre(), fitted)),
    follow: (before, after) =>
      moveByHand(follow(view, before.map(inWindow), after.map(inWindow), fitted)),
    pan,
    reveal(piece) {
      const { x, y, width, height } = piece.getBoundingClientRect()
      const at = inWindow({ x: x + width / 2, y: y + height / 2 })
      const to = centre()
      const isSeen = Math.abs(at.x - to.x) < to.x && Math.abs(at.y - to.y) < to.y
      if (!isSeen) pan({ x: to.x - at.x, y: to.y - at.y })
    },
    pointAt,
    middle() {
      const { x = 0, y = 0 } = parts?.window.getBoundingClientRect() ?? {}
      const { x: across, y: down } = centre()
      return pointAt({ x: x + across, y: y + down })
    },
  }
}
