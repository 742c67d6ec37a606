import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { emptyRoom, type Room } from '../tables/room.ts'
import { play, publicMusic, removeTrack, setVolume } from './music.ts'
import {
  MAX_TRACK_BYTES,
  mayImport,
  removeFile,
  saveTrack,
  trackPath,
  trackRecord,
} from './tracks.ts'

const OGG = Buffer.from('OggS and then some music')
let dir: string
let room: Room

beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'music-'))
  room = emptyRoom('table')
})
afterEach(() => rmSync(dir, { recursive: true }))

function shelve(name: string) {
  const saved = saveTrack(dir, room.id, room, OGG, { name })
  if (!saved.ok) throw new Error(saved.error)
  return saved.track
}

it('a track is kept under a name of its own, played, and taken away with its file', () => {
  const track = shelve('../../Old <b>Keep.ogg')
  expect(track).toMatchObject({ label: '../../Old bKeep', type: 'audio/ogg', bytes: OGG.length })
  const path = trackPath(dir, room.id, track)
  expect(existsSync(path)).toBe(true)

  expect(play(room, { file: track.file, loop: false })).toEqual({ ok: true })
  expect(room.music?.now).toMatchObject({ file: track.file, volume: 0.7, loop: false })

  expect(removeTrack(room, track.file)).toEqual({ ok: true, file: track.file })
  removeFile(dir, room.id, track.file)
  expect(room.music).toEqual({ tracks: [], now: null })
  expect(existsSync(path)).toBe(false)
  expect(removeTrack(room, track.file)).toHaveProperty('error')
})

it.each([
  ['arrived empty', Buffer.alloc(0)],
  ['isn’t music we can play', Buffer.from('<svg onload="alert(1)">')],
  ['The limit is 20 MB', Buffer.alloc(MAX_TRACK_BYTES + 1)],
])('an upload that %s is refused and nothing is written', (sentence, bytes) => {
  const saved = saveTrack(dir, room.id, room, bytes, { name: 'a.mp3' })
  expect(saved).toEqual({ error: expect.stringContaining(sentence) })
  expect(room.music).toBeNull()
  expect(readdirSync(dir)).toEqual([])
})

it('a disk that can’t take the track is said, and the track isn’t on the shelf', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const notAFolder = join(dir, 'file')
  writeFileSync(notAFolder, '')
  expect(saveTrack(notAFolder, room.id, room, OGG, { name: 'a' })).toHaveProperty('error')
  expect(room.music).toBeNull()
})

it('a stored name that leads elsewhere is never served', () => {
  const file = '../other-table.files/track-1.ogg'
  room.music = { now: null, tracks: [{ file, label: '', bytes: 1, type: 'audio/ogg' }] }
  expect(trackRecord(room, file)).toBeNull()
  expect(play(room, { file, loop: true })).toHaveProperty('error')
})

it('the volume stays when the next piece starts, and needs something that plays', () => {
  expect(setVolume(room, 0.5)).toHaveProperty('error')
  play(room, { mood: 'tavern', loop: true })
  expect(setVolume(room, 7)).toEqual({ ok: true })
  play(room, { mood: 'battle', loop: true })
  expect(room.music?.now).toMatchObject({ mood: 'battle', label: 'Battle', volume: 1 })
  expect(play(room, { mood: 'polka', loop: true })).toHaveProperty('error')
})

it('players hear what plays but don’t see the GM’s shelf', () => {
  const track = shelve('The butler did it.ogg')
  play(room, { mood: 'wilds', loop: true })
  expect(publicMusic(room, { isGM: false })).toMatchObject({ now: { mood: 'wilds' }, tracks: [] })
  const { file, label, bytes } = track
  expect(publicMusic(room, { isGM: true }).tracks).toEqual([{ file, label, bytes }])
})

it('importing is for Pro and up', () => {
  expect((['guest', 'free', 'pro', 'ultimate'] as const).map(mayImport)).toEqual([
    false,
    false,
    true,
    true,
  ])
})
