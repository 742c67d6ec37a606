// What can be done to the map by hand: a wall laid or stretched, a token moved. Mouse, finger and keys all end here.
// A gesture moves the elements themselves and asks the table for something only at its end.
import type { StairDirection, TokenView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import type { TableState } from '../table/types.ts'
import type { Camera } from './camera.ts'
import { type Extent, linePath, type Point, snap } from './viewport.ts'

export type Tool = 'select' | 'wall' | 'door'

/** Stairs on their way to the map; the next press says where. */
export interface Placing {
  id: string
  label: string
  direction: StairDirection
}

/** As much of an element as a gesture needs, so that gestures can be tried without a page. */
export interface Piece {
  readonly isConnected: boolean
  toggleAttribute(name: string, on: boolean): void
  style: Pick<CSSStyleDeclaration, 'setProperty' | 'removeProperty'>
}
type Attributes = 'getAttribute' | 'setAttribute' | 'removeAttribute' | 'toggleAttribute'
type Sketch = Pick<SVGPathElement, Attributes>

type Asked = 'addStair' | 'addWall' | 'moveToken' | 'moveWall'
type Table = Pick<TableHandle, 'chooseTarget'> & {
  [Name in Asked]: (...args: Parameters<TableHandle[Name]>) => Promise<object>
} & { state(): Pick<TableState, 'targetId'> }

/** What a hand finds on the map at the moment it acts. */
export interface Desk {
  table: Table
  camera: Pick<Camera, 'fit' | 'follow' | 'middle' | 'pan' | 'pointAt' | 'reveal' | 'zoom'>
  extent: Extent
  isGM: boolean
  seatId: string
  tool: Tool
  snap: boolean
  placing: Placing | null
  /** Draws the line that isn't a wall yet. */
  sketch: { current: Sketch | null }
  /** Shows where the keyboard would build. */
  mark: { current: HTMLElement | null }
  pick(tokenId: string | null): void
  stopPlacing(): void
  /** Whether a finger at this place of the screen means a door that a token covers. */
  pressDoor(at: Point): boolean
  /** Shows why the table refused, if it did. */
  report(asked: Promise<object>): void
}

export interface Gesture {
  move(to: Point): void
  end(to: Point): void
  cancel(): void
}

/** Shorter lines are slips of the hand. In widths of the map, down as well as across. */
const SHORTEST_LINE = 0.004

/** Draws a piece elsewhere than the table has it, until it is given back with null. */
export function hold(piece: Piece, at: Point | null): void {
  piece.toggleAttribute('data-held', at !== null)
  if (at) {
    piece.style.setProperty('--held-x', String(at.x))
    piece.style.setProperty('--held-y', String(at.y))
  } else {
    piece.style.removeProperty('--held-x')
    piece.style.removeProperty('--held-y')
  }
}

/** Gives a piece back to the table. It lies where the hand left it for as long as an answer usually takes. */
function letGo(piece: Piece, asked: Promise<object>): void {
  piece.toggleAttribute('data-dropped', true)
  hold(piece, null)
  asked.finally(() => piece.toggleAttribute('data-dropped', false))
}

export function moveToken({ table, report }: Desk, token: Piece, id: string): Gesture {
  return {
    move: (to) => hold(token, to),
    end(to) {
      const asked = table.moveToken(id, to.x, to.y)
      // Once it is gone, as with its map, the table would say that it is somebody else's.
      report(asked.then((answer) => (token.isConnected ? answer : {})))
      letGo(token, asked)
    },
    cancel: () => hold(token, null),
  }
}

export function layLine(desk: Desk, start: Point): Gesture {
  const { table, tool, report } = desk
  const sketch = desk.sketch.current
  const door = tool === 'door'
  const from = snapped(desk, start)
  const draw = (to: Point) => drawLine(sketch, from, snapped(desk, to), door)
  draw(start)
  return {
    move: draw,
    end(released) {
      const to = snapped(desk, released)
      const length = Math.hypot(to.x - from.x, ((to.y - from.y) * desk.extent.h) / desk.extent.w)
      if (length < SHORTEST_LINE) return sketch?.removeAttribute('d')
      const asked = table.addWall({ x1: from.x, y1: from.y, x2: to.x, y2: to.y, door })
      report(asked)
      draw(released)
      wipe(sketch, asked)
    },
    cancel: () => sketch?.removeAttribute('d'),
  }
}

export interface WallEnd {
  id: string
  end: 1 | 2
  /** The end that stays. */
  other: Point
  door: boolean
}

export function stretchWall(desk: Desk, grip: Piece, { id, end, other, door }: WallEnd): Gesture {
  const { table, report } = desk
  const sketch = desk.sketch.current
  return {
    move(point) {
      const to = snapped(desk, point)
      hold(grip, to)
      drawLine(sketch, other, to, door)
    },
    end(point) {
      const asked = table.moveWall(id, { end, ...snapped(desk, point) })
      report(asked)
      wipe(sketch, asked)
      letGo(grip, asked)
    },
    cancel() {
      sketch?.removeAttribute('d')
      hold(grip, null)
    },
  }
}

export function placeStairs({ table, placing, report, stopPlacing }: Desk, at: Point): void {
  if (!placing) return
  const { id: toSceneId, label, direction } = placing
  report(table.addStair({ ...at, toSceneId, label, direction }))
  stopPlacing()
}

export type Touched = Pick<TokenView, 'id' | 'combatantId' | 'seatId'>

export function mayMove(
  { isGM, seatId }: Pick<Desk, 'isGM' | 'seatId'>,
  token: Pick<TokenView, 'seatId'>,
): boolean {
  return isGM || token.seatId === seatId
}

/** Picks a token that this seat may move, and aims at whoever it stands for, or not any more. */
export function clickToken(desk: Desk, token: Touched): void {
  const { table, pick } = desk
  const { id, combatantId } = token
  pick(mayMove(desk, token) ? id : null)
  if (combatantId) table.chooseTarget(table.state().targetId === combatantId ? null : combatantId)
}

export function snapped({ snap: on, extent }: Desk, point: Point): Point {
  return on ? snap(point, extent) : point
}

/** Wipes the line away once the table has answered, unless the hand draws another by then. */
function wipe(sketch: Sketch | null, asked: Promise<object>): void {
  const line = sketch?.getAttribute('d')
  asked.finally(() => {
    if (sketch?.getAttribute('d') === line) sketch?.removeAttribute('d')
  })
}

function drawLine(sketch: Sketch | null, from: Point, to: Point, door: boolean): void {
  sketch?.toggleAttribute('data-door', door)
  sketch?.setAttribute('d', linePath(from, to))
}
