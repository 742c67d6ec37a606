import { expect, test } from 'vitest'
import { changedSettings, type LiveSettings } from './changed-settings.ts'

const NOW: LiveSettings = {
  systemId: 'srd-5-2',
  maxPlayers: null,
  listed: true,
  shareContent: true,
  shared: ['a', 'b'],
}

test.each([
  [{}, {}],
  [{ systemId: 'srd-5-2' }, {}],
  [{ listed: false }, { listed: false }],
  [{ maxPlayers: 6 }, { maxPlayers: 6 }],
  [{ shared: ['b', 'a'] }, { shared: ['b', 'a'] }],
  [{ shareContent: false, shared: [] }, { shareContent: false }],
])('of the form with %j changed, %j is sent', (changed, sent) => {
  expect(changedSettings(NOW, { ...NOW, name: 'x', password: 'y', ...changed })).toEqual(sent)
})
