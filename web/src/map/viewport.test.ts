import { expect, test } from 'vitest'
import {
  type Extent,
  extentOf,
  fitIn,
  follow,
  gridPath,
  notchesOf,
  snap,
  zoomBy,
} from './viewport.ts'

const GRID = { squares: 20, feet: 5, show: true }
const picture = (w: number, h: number): Extent => extentOf(GRID, { w, h })
const lines = (path: string, kind: 'H' | 'V') => path.split(kind).length - 1

test('a picture is never enlarged past its own pixels, and a blank mat fills the window', () => {
  const window = { w: 1000, h: 1000 }
  expect(fitIn(window, picture(400, 200))).toEqual({ zoom: 1, x: 300, y: 400 })
  expect(fitIn(window, picture(4000, 2000))).toEqual({ zoom: 0.24, x: 20, y: 260 })
  const mat = extentOf({ ...GRID, squares: 4, rows: 2 }, null)
  expect(fitIn(window, mat)?.zoom).toBeCloseTo((1000 / 180) * 0.96)
  expect(fitIn({ w: 0, h: 0 }, mat)).toBeNull()
})

test('zooming keeps the point under the pointer, and ends at 6 and at 0.4 or where all is seen', () => {
  const at = { x: 300, y: 200 }
  const view = { zoom: 1, x: 100, y: 50 }
  const closer = zoomBy(view, 1, at, 1)
  expect(closer.zoom).toBeCloseTo(1.15)
  expect((at.x - closer.x) / closer.zoom).toBeCloseTo(at.x - view.x)
  expect((at.y - closer.y) / closer.zoom).toBeCloseTo(at.y - view.y)
  expect(zoomBy(view, 99, at, 1).zoom).toBe(6)
  expect(zoomBy(view, -99, at, 1).zoom).toBe(0.4)
  expect(zoomBy(view, -99, at, 0.2).zoom).toBe(0.2)
})

test('one finger moves the map, and two fingers apart also enlarge it between them', () => {
  const view = { zoom: 1, x: 0, y: 0 }
  expect(follow(view, [{ x: 5, y: 5 }], [{ x: 25, y: 0 }], 1)).toEqual({ zoom: 1, x: 20, y: -5 })
  const before = [
    { x: 100, y: 100 },
    { x: 200, y: 100 },
  ]
  const after = [
    { x: 50, y: 100 },
    { x: 250, y: 100 },
  ]
  expect(follow(view, before, after, 1)).toEqual({ zoom: 2, x: -150, y: -100 })
})

test('walls snap to squares that are as high as they are wide', () => {
  const wide = picture(2000, 1000)
  expect(snap({ x: 0.26, y: 0.26 }, wide)).toEqual({ x: 0.25, y: 0.3 })
  // The last row is cut off by the picture's edge, and so is the snapping.
  expect(snap({ x: 1, y: 0.99 }, picture(2000, 980)).y).toBe(1)
})

test('the grid has a line between any two squares, and none at the edge', () => {
  const across = (rows: number) => lines(gridPath({ squares: 20, rows }), 'H')
  expect(lines(gridPath({ squares: 20, rows: 3 }), 'V')).toBe(19)
  expect([across(3), across(3.0000001), across(3.2)]).toEqual([2, 2, 3])
})

test('a notch of a mouse wheel is a whole step, a trackpad’s small turns are parts of one', () => {
  const turned = [
    { deltaY: -120, deltaMode: 0 },
    { deltaY: 3, deltaMode: 1 },
    { deltaY: -4, deltaMode: 0 },
  ]
  expect(turned.map(notchesOf)).toEqual([1, -1, 0.04])
})
