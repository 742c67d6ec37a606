// The same gestures by keyboard. Arrow keys go by squares, and what they moved is sent when they are let go.
import type { KeyboardEvent } from 'react'
import { type Desk, type Gesture, hold, layLine, placeStairs, snapped } from './gestures.ts'
import { type Point, stepped } from './viewport.ts'

type Key = KeyboardEvent<HTMLElement>

export interface Keys {
  /** With the map itself in focus. */
  pressMap(event: Key): void
  /** With a piece in focus that may be moved. `from` is another object once the table has moved it. */
  pressPiece(event: Key, from: Point, begin: (desk: Desk) => Gesture): void
  release(event: Key): void
  cancel(): void
}

const ARROWS: Record<string, Point> = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
}
const ZOOMS: Record<string, number> = { '+': 1, '=': 1, '-': -1 }
/** How far an arrow key moves the map, in pixels. */
const PAN = -60

export function createKeys(now: () => Desk): Keys {
  let moving: { gesture: Gesture; from: Point; at: Point } | null = null
  /** The last move, for whoever presses again before the table has answered. */
  let sent: { from: Point; at: Point } | null = null
  let line: Gesture | null = null
  /** Where the next wall or staircase would begin. */
  let mark: Point | null = null

  function setMark(at: Point | null): void {
    mark = at
    const { camera, mark: piece } = now()
    if (!piece.current) return
    hold(piece.current, at)
    if (at) camera.reveal(piece.current)
  }

  function cancel(): void {
    moving?.gesture.cancel()
    line?.cancel()
    moving = null
    line = null
    setMark(null)
  }

  /** Walks the mark over the map; Enter begins a line there, and ends it. */
  function build(desk: Desk, key: string): boolean {
    const by = ARROWS[key]
    const at = mark ?? snapped(desk, desk.camera.middle())
    if (by) {
      setMark(mark ? snapped(desk, stepped(at, by, desk.extent)) : at)
      if (mark) line?.move(mark)
      return true
    }
    if (key === 'Escape' && mark) {
      cancel()
      return true
    }
    if (key !== 'Enter') return false
    setMark(at)
    if (desk.placing) {
      placeStairs(desk, at)
      setMark(null)
    } else if (line) {
      line.end(at)
      line = null
    } else line = layLine(desk, at)
    return true
  }

  function onMap(desk: Desk, key: string): boolean {
    if (desk.placing || (desk.isGM && desk.tool !== 'select')) return build(desk, key)
    const by = ARROWS[key]
    if (by) desk.camera.pan({ x: by.x * PAN, y: by.y * PAN })
    return by !== undefined
  }

  return {
    pressMap(event) {
      const desk = now()
      const { key } = event
      const zoom = ZOOMS[key]
      const onItself = event.target === event.currentTarget
      if (event.ctrlKey || event.metaKey || event.altKey) return
      if (zoom !== undefined) desk.camera.zoom(zoom)
      else if (key === '0') desk.camera.fit()
      else if (!onItself || !onMap(desk, key)) return
      event.preventDefault()
      event.stopPropagation()
    },
    pressPiece(event, from, begin) {
      const by = ARROWS[event.key]
      if (!by) return
      const desk = now()
      moving ??= { gesture: begin(desk), from, at: sent?.from === from ? sent.at : from }
      moving.at = stepped(moving.at, by, desk.extent)
      moving.gesture.move(moving.at)
      desk.camera.reveal(event.currentTarget)
      event.preventDefault()
      event.stopPropagation()
    },
    release(event) {
      if (!moving || !ARROWS[event.key]) return
      moving.gesture.end(moving.at)
      sent = moving
      moving = null
    },
    cancel,
  }
}
