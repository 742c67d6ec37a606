import { expect, test, vi } from 'vitest'
import { sit } from '../map/fixtures/table.ts'
import { fewATick, onceATick } from './once-a-tick.ts'
import { emptyRoom, type Seat } from './room.ts'

function crowd(size: number) {
  const room = emptyRoom('crowd')
  const seats = Array.from({ length: size }, (_, place) => sit(room, `P${place}`))
  const ticks: (() => void)[] = []
  const told: string[] = []
  const tell = fewATick(
    (_room, { name }: Seat) => {
      if (name === 'P1') throw new Error('a sheet that can’t be worked out')
      told.push(name)
    },
    (push) => onceATick(push, (act) => ticks.push(act)),
  )
  const tick = () => {
    for (const act of ticks.splice(0)) act()
    return told.splice(0)
  }
  return { room, seats, tell, tick }
}

test('a crowd is told a few a tick, each once, and neither a fault nor who left holds up the others', () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue()
  const { room, seats, tell, tick } = crowd(20)
  for (const _time of ['changed', 'and again']) for (const seat of seats) tell(room, seat)
  expect(tick()).toEqual(['P0'])
  expect(logged).toHaveBeenCalledOnce()
  room.seats.delete('token-of-P19')
  expect(tick()).toHaveLength(8)
  // Changed again after they were told, they come after those who still wait.
  const [first] = seats
  if (first) tell(room, first)
  expect([...tick(), ...tick()]).toEqual([
    ...['P10', 'P11', 'P12', 'P13', 'P14', 'P15', 'P16', 'P17'],
    ...['P18', 'P0'],
  ])
  expect(tick()).toEqual([])
})
