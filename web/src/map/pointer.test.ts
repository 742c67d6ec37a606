import { expect, test, vi } from 'vitest'
import type { Desk, Touched } from './gestures.ts'
import { createPointer, type Press } from './pointer.ts'
import { extentOf, type Point } from './viewport.ts'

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
      reveal: vi.fn(),
      zoom: vi.fn(),
    },
    extent: extentOf({ squares: 20, feet: 5, show: true }, null),
    isGM: false,
    seatId: 'me',
    tool: 'select',
    snap: false,
    placing: null,
    sketch: { current: null },
    mark: { current: null },
    pick: vi.fn(),
    stopPlacing: vi.fn(),
    pressDoor: () => false,
    report: vi.fn(),
    ...facts,
  }
  const pointer = createPointer(() => desk)
  const eventOf = ({ x, y }: Point, pointerId = 1): Press & { kept: boolean } => ({
    kept: false,
    pointerId,
    pointerType: pointerId === 1 ? 'mouse' : 'touch',
    button: 0,
    isPrimary: pointerId === 1,
    clientX: x,
    clientY: y,
    stopPropagation() {
      this.kept = true
    },
    currentTarget: {
      isConnected: true,
      setPointerCapture: () => {},
      toggleAttribute: () => {},
      style: { setProperty: () => {}, removeProperty: () => '' },
    },
  })
  /** The map hears of it first, and last of what nothing on it keeps. */
  function press(event: ReturnType<typeof eventOf>, touched?: Touched) {
    pointer.press(event)
    if (touched && !event.kept) pointer.pressToken(event, touched)
    if (!event.kept) pointer.pressMap(event)
  }
  /** Presses at the first point and lets go at the last. */
  function drag([from, ...way]: [Point, ...Point[]], touched?: Touched) {
    press(eventOf(from), touched)
    for (const point of way) pointer.move(eventOf(point))
    pointer.release(eventOf(way.at(-1) ?? from))
  }
  return { asked, drag, follow, pick: desk.pick, pointer, press, eventOf }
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

test('clicking a token aims at whoever it stands for or not any more; moving it or the map from it doesn’t', () => {
  const { asked, drag } = mapWith({})
  const aims = () => asked.splice(0).filter(([name]) => name === 'chooseTarget')
  for (const seatId of ['me', 'other']) {
    const ogre = { ...token(seatId), combatantId: 'ogre' }
    drag([START, { x: 540, y: 500 }], ogre)
    expect(aims()).toEqual([])
    drag([START, { x: 502, y: 500 }], ogre)
    expect(aims()).toEqual([['chooseTarget', 'ogre']])
    drag([START], { ...ogre, combatantId: 'wolf' })
    expect(aims()).toEqual([['chooseTarget', null]])
  }
})

test('a player picks their token by a click and not by moving it', () => {
  const { drag, pick } = mapWith({})
  drag([START, { x: 540, y: 500 }], token('me'))
  expect(pick).not.toHaveBeenCalled()
  drag([START], token('me'))
  expect(pick).toHaveBeenCalledWith('token')
})

test('a second finger makes a pinch of whatever the first had begun', () => {
  const ogre = { ...token('me'), combatantId: 'ogre' }
  for (const [facts, touched] of [
    [{}, ogre],
    [{}, { ...ogre, seatId: 'other' }],
    [{ isGM: true, tool: 'wall' }, undefined],
    // On a door, which keeps the press to itself.
    [{}, null],
  ] as const) {
    const { asked, follow, pointer, press, eventOf } = mapWith(facts)
    const second = { x: 700, y: 500 }
    if (touched === null) pointer.press(eventOf(START))
    else press(eventOf(START), touched)
    press(eventOf(second, 2), ogre)
    pointer.move(eventOf({ x: 400, y: 500 }))
    pointer.release(eventOf({ x: 400, y: 500 }))
    pointer.release(eventOf(second, 2))
    expect(follow).toHaveBeenCalledWith([START, second], [{ x: 400, y: 500 }, second])
    expect(asked).toEqual([])
  }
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
