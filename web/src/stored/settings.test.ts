import { expect, test } from 'vitest'
import { normalizeSettings } from './settings.ts'

test.each([
  [{ fps: '60' }, { fps: 60 }],
  [{ fps: 50 }, { fps: 0 }],
  [{ volume: '' }, { volume: 0.8 }],
  [
    { volume: 7, sfxVolume: -1, musicVolume: '0.5' },
    { volume: 1, sfxVolume: 0, musicVolume: 0.5 },
  ],
  [
    { effects: 0, sfx: false, muted: 1 },
    { effects: true, sfx: false, muted: false },
  ],
  [
    { audioConsent: 'maybe', intensity: 'none' },
    { audioConsent: 'ask', intensity: 'full' },
  ],
])('settings stored as %j are read as %j', (stored, read) => {
  expect(normalizeSettings(stored)).toMatchObject(read)
})
