import { expect, test, vi } from 'vitest'
import { shareCallback } from './share-callback.ts'

test('a row is shared by its place, a catalog’s entry by its name, and nothing without a chat', () => {
  const share = vi.fn(async () => ({ ok: true }))
  const list = { key: 'weapons', columns: [] }
  const values = { name: 'Rapier' }
  const sharing = shareCallback(share, list)
  sharing({ index: 0, values })?.()
  sharing({ values })?.()
  expect(share.mock.calls).toEqual([
    [{ kind: 'row', list: 'weapons', index: 0 }],
    [{ kind: 'catalog', list: 'weapons', name: 'Rapier' }],
  ])
  expect(shareCallback(null, list)({ values })).toBeUndefined()
})
