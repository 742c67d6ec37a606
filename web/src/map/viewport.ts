// Where the map lies in its window, and how its grid divides it. Points of the map are fractions of its width and
// height, points of the window are pixels.
import type { Fraction, Grid } from '../../../protocol/index.ts'

export interface Point {
  x: number
  y: number
}
export interface Size {
  w: number
  h: number
}
export interface View extends Point {
  zoom: number
}

/** The map before any zoom: its size in pixels, and its grid. */
export interface Extent extends Size {
  squares: number
  /** How many squares high it is, seldom a whole number under a picture. */
  rows: number
  /** The furthest that fitting may enlarge it. */
  fitCap: number
}

const MAX_ZOOM = 6
const MIN_ZOOM = 0.4
const ZOOM_STEP = 1.15
const FIT_MARGIN = 0.96
/** Of a mat without a picture, in pixels. */
const MAT_SQUARE = 45
/** Rows that are whole but for rounding must not get a line at the map's very edge. */
const ALMOST = 0.000001

/** `picture` is null for a blank mat, and for a picture whose size isn't known. */
export function extentOf({ squares, rows = squares }: Grid, picture: Size | null): Extent {
  if (picture) return { ...picture, squares, rows: (squares * picture.h) / picture.w, fitCap: 1 }
  return { w: squares * MAT_SQUARE, h: rows * MAT_SQUARE, squares, rows, fitCap: MAX_ZOOM }
}

/** Shows the whole map in the middle of its window; null while either has no size. */
export function fitIn(window: Size, { w, h, fitCap }: Extent): View | null {
  if (!window.w || !window.h || !w || !h) return null
  const zoom = Math.min(fitCap, Math.min(window.w / w, window.h / h) * FIT_MARGIN)
  return { zoom, x: (window.w - w * zoom) / 2, y: (window.h - h * zoom) / 2 }
}

/** Zooms by so many notches of a wheel, and keeps `at` over the same point of the map. */
export function zoomBy(view: View, notches: number, at: Point, fitted: number): View {
  return zoomTo(view, view.zoom * ZOOM_STEP ** notches, at, fitted)
}

/** A huge map may be made as small as it takes to see all of it. */
function zoomTo(view: View, wanted: number, at: Point, fitted: number): View {
  const zoom = Math.min(MAX_ZOOM, Math.max(Math.min(MIN_ZOOM, fitted), wanted))
  const grown = zoom / view.zoom
  return { zoom, x: at.x - (at.x - view.x) * grown, y: at.y - (at.y - view.y) * grown }
}

/** The map goes along with the fingers on it: one moves it, two also make it larger or smaller. */
export function follow(view: View, before: Point[], after: Point[], fitted: number): View {
  const from = middle(before)
  const to = middle(after)
  const moved = { ...view, x: view.x + to.x - from.x, y: view.y + to.y - from.y }
  const spread = reach(before)
  return spread ? zoomTo(moved, (view.zoom * reach(after)) / spread, to, fitted) : moved
}

function middle(points: Point[]): Point {
  const sum = (read: (point: Point) => number) =>
    points.reduce((total, point) => total + read(point), 0) / points.length
  return { x: sum(({ x }) => x), y: sum(({ y }) => y) }
}

function reach([a, b]: Point[]): number {
  return a && b ? distance(a, b) : 0
}

export function distance(a: Point, b: Point): number {
  return Math.hypot(a.x - b.x, a.y - b.y)
}

/** The nearest crossing of the grid. */
export function snap({ x, y }: Point, { squares, rows }: Pick<Extent, 'squares' | 'rows'>): Point {
  if (!(squares > 0)) return { x, y }
  return {
    x: Math.round(x * squares) / squares,
    y: Math.min(1, Math.round(y * rows) / rows),
  }
}

/** So many squares further, and never off the map. */
export function stepped({ x, y }: Point, by: Point, { squares, rows }: Extent): Point {
  return { x: onMap(x + by.x / squares), y: onMap(y + by.y / rows) }
}

export function onMap(value: number): Fraction {
  return Math.min(1, Math.max(0, value))
}

/**
 * Across the map and down, for whatever is drawn over it as an SVG. Safari loses the filters of a drawing that is one
 * unit large, and paints its lines late.
 */
export const UNITS = 1000

/** A line between two places on the map, in such a drawing. */
export function linePath(from: Point, to: Point): string {
  return `M${from.x * UNITS} ${from.y * UNITS}L${to.x * UNITS} ${to.y * UNITS}`
}

export function gridPath({ squares, rows }: Pick<Extent, 'squares' | 'rows'>): string {
  const lines: string[] = []
  for (let k = 1; k < squares; k++) lines.push(`M${(k / squares) * UNITS} 0V${UNITS}`)
  for (let k = 1; k < Math.ceil(rows - ALMOST); k++) {
    lines.push(`M0 ${(k / rows) * UNITS}H${UNITS}`)
  }
  return lines.join('')
}

/** What one notch of a mouse wheel turns, in pixels and in lines. A trackpad sends many small parts of it. */
const NOTCH = { pixels: 100, lines: 3 }

/** How far a wheel was turned up. */
export function notchesOf({ deltaY, deltaMode }: Pick<WheelEvent, 'deltaY' | 'deltaMode'>): number {
  const notch = deltaMode === 0 ? NOTCH.pixels : NOTCH.lines
  return Math.max(-1, Math.min(1, -deltaY / notch))
}
