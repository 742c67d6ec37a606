import { expect, test } from 'vitest'
import { BOARDS } from '../boards.ts'
import { placesUnder } from './places.ts'

const boards = BOARDS.map((board) => ({ ...board, threads: 0, latest: null }))

test.each(['/community', ''])(
  'under "%s" every board and thread is found by its address',
  (base) => {
    const places = placesUnder(base)
    const at = (address: string) => {
      const { pathname, search } = new URL(address, 'https://forum.example')
      return places.at({ pathname, search }, boards)
    }
    expect(at(places.home)).toBeNull()
    expect(at(places.thread('a/b?é'))).toEqual({ thread: 'a/b?é' })
    expect(at(places.board('looking-for-group', 'new'))).toMatchObject({
      board: { key: 'lfg' },
      sort: 'new',
    })
    expect(at(`${base}/no-such-board`)).toBeNull()
    expect(at(`${base}/t/%`)).toEqual({ thread: '%' })
  },
)

test.each([
  ['#/t/a_B-1', '/t/a_B-1'],
  ['#/b/lfg', '/looking-for-group'],
  ['#/b/%5Cevil.example', '/%5Cevil.example'],
  ['#/t/', null],
  ['#replies', null],
])('the old link "%s" leads to %s', (hash, address) => {
  expect(placesUnder('').since(hash, boards)).toBe(address)
})
