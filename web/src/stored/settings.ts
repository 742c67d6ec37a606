import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { isRecord } from '../../../engine/records.ts'
import { readJson, store } from './storage.ts'

const KEY = 'quorvell:settings'
/** Frames a second for effects; 0 is no cap. */
export const fpsCaps = [0, 30, 60, 90, 120, 144, 165, 240]

export interface Settings {
  fps: number
  effects: boolean
  intensity: 'full' | 'light'
  sfx: boolean
  volume: number
  sfxVolume: number
  musicVolume: number
  muted: boolean
  /** Whether the GM's music may sound on this screen. */
  audioConsent: 'ask' | 'granted' | 'denied'
}

function volume(value: unknown, fallback: number): number {
  const read = value === '' || value === null || value === undefined ? Number.NaN : Number(value)
  return Number.isFinite(read) ? Math.min(1, Math.max(0, read)) : fallback
}

/** A whole, valid record out of whatever was stored. */
export function normalizeSettings(stored: Record<string, unknown>): Settings {
  const fps = Number(stored.fps)
  return {
    fps: fpsCaps.includes(fps) ? fps : 0,
    effects: stored.effects !== false,
    intensity: stored.intensity === 'light' ? 'light' : 'full',
    sfx: stored.sfx !== false,
    volume: volume(stored.volume, 0.8),
    sfxVolume: volume(stored.sfxVolume, 0.8),
    musicVolume: volume(stored.musicVolume, 0.6),
    muted: stored.muted === true,
    audioConsent:
      stored.audioConsent === 'granted' || stored.audioConsent === 'denied'
        ? stored.audioConsent
        : 'ask',
  }
}

const stored = readJson(KEY)
const settings = createStore<Settings>(() => normalizeSettings(isRecord(stored) ? stored : {}))

export const getSettings = settings.getState
export const subscribeSettings = settings.subscribe

export function updateSettings(change: Partial<Settings>): Settings {
  const next = normalizeSettings({ ...settings.getState(), ...change })
  settings.setState(next)
  store(KEY, JSON.stringify(next))
  return next
}

export function useSettings(): { settings: Settings; updateSettings: typeof updateSettings } {
  return { settings: useStore(settings), updateSettings }
}
