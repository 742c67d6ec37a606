import { expect, test, vi } from 'vitest'
import type { Desk, Touched } from './gestures.ts'
import { createPointer, type Press } from './pointer.ts'
import { type Point, sheetOf } from './viewport.ts'

/** A map of 1000 by 1000 pixels under a pointer. */
function mapWith(facts: Partial<Desk>) {
  const asked: unknown[][] = []
  const ask =
    (name: string) =>
    async (...args: unknown[]) => {
      asked.push([name, ...args])
      return {}
    }
  const follow = vi.fn()
  const desk: Desk = {
    table: {
      addStair: ask('addStair'),
      addWall: ask('addWall'),
      moveToken: ask('moveToken'),
      moveWall: ask('moveWall'),
      chooseTarget: (id) => void asked.push(['chooseTarget', id]),
      state: () => ({ targetId: 'wolf' }),
    },
    camera: {
      pointAt: ({ x, y }) => ({ x: x / 1000, y: y / 1000 }),
      middle: () => ({ x: 0.5, y: 0.5 }),
      follow,
      fit: vi.fn(),
      pan: vi.fn(),
      zoom: vi.fn(),
    },
    sheet: sheetOf({ squares: 20, feet: 5, show: true }, null),
    isGM: false,
    seatId: 'me',
    tool: 'select',
    snap: false,
    placing: null,
    sketch: { current: null },
    mark: { current: null },
    pick: vi.fn(),
    stopPlacing: vi.fn(),
    report: vi.fn(),
    ...facts,
  }
  const pointer = createPointer(() => desk)
  /** Presses at the first point and lets go at the last. What a token doesn't keep, the map under it gets. */
  function drag([from, ...way]: [Point, ...Point[]], token?: Touched) {
    let kept = false
    const at = ({ x, y }: Point): Press => ({
      pointerId: 1,
      pointerType: 'mouse',
      button: 0,
      isPrimary: true,
      clientX: x,
      clientY: y,
      stopPropagation: () => {
        kept = true
      },
      currentTarget: {
        setPointerCapture: () => {},
        toggleAttribute: () => {},
        style: { setProperty: () => {}, removeProperty: () => '' },
      },
    })
    if (token) pointer.pressToken(at(from), token)
    if (!kept) pointer.pressMap(at(from))
    for (const point of way) pointer.move(at(point))
    pointer.release(at(way.at(-1) ?? from))
  }
  return { asked, drag, follow }
}

const token = (seatId: string | null): Touched => ({ id: 'token', combatantId: null, seatId })
const START = { x: 500, y: 500 }

test('a token moves where it is dragged, and a click with an unsteady hand leaves it where it is', () => {
  const { asked, drag, follow } = mapWith({})
  drag([START, { x: 503, y: 502 }], token('me'))
  expect(asked).toEqual([])
  drag([START, { x: 540, y: 500 }, { x: 600, y: 450 }], token('me'))
  expect(asked).toEqual([['moveToken', 'token', 0.6, 0.45]])
  expect(follow).not.toHaveBeenCalled()
})

test('dragging somebody else’s token moves the map, unless a GM does it', () => {
  const player = mapWith({})
  player.drag([START, { x: 540, y: 500 }], token('other'))
  expect(player.asked).toEqual([])
  expect(player.follow).toHaveBeenCalledOnce()
  const gm = mapWith({ isGM: true })
  gm.drag([START, { x: 540, y: 500 }], token('other'))
  expect(gm.asked).toHaveLength(1)
})

test('pressing a token aims at whoever it stands for, and pressing it again doesn’t any more', () => {
  const { asked, drag } = mapWith({})
  drag([START], { ...token(null), combatantId: 'ogre' })
  drag([START], { ...token(null), combatantId: 'wolf' })
  expect(asked).toEqual([
    ['chooseTarget', 'ogre'],
    ['chooseTarget', null],
  ])
})

test('a GM lays walls and doors by dragging, slips of the hand lay none, and players pan', () => {
  const gm = mapWith({ isGM: true, tool: 'door' })
  gm.drag([START, { x: 503, y: 500 }])
  expect(gm.asked).toEqual([])
  gm.drag([START, { x: 504.5, y: 500 }])
  expect(gm.asked).toEqual([['addWall', { x1: 0.5, y1: 0.5, x2: 0.5045, y2: 0.5, door: true }]])
  const player = mapWith({ tool: 'wall' })
  player.drag([START, { x: 600, y: 500 }])
  expect(player.asked).toEqual([])
})

test('walls snap to the grid, stairs and tokens stand where they are put', () => {
  const snapping = { isGM: true, snap: true }
  const crooked = { x: 523, y: 611 }
  const builder = mapWith({ ...snapping, tool: 'wall' })
  builder.drag([START, crooked])
  expect(builder.asked).toEqual([['addWall', { x1: 0.5, y1: 0.5, x2: 0.5, y2: 0.6, door: false }]])
  const mover = mapWith(snapping)
  mover.drag([START, crooked], token(null))
  expect(mover.asked).toEqual([['moveToken', 'token', 0.523, 0.611]])
  const placing = { id: 'cellar', label: 'Down', direction: 'down' } as const
  const placer = mapWith({ ...snapping, placing })
  placer.drag([crooked])
  expect(placer.asked).toEqual([
    ['addStair', { x: 0.523, y: 0.611, toSceneId: 'cellar', label: 'Down', direction: 'down' }],
  ])
})
