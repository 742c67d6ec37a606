// What the table hears. The server only keeps what plays since when; every page makes the sound by itself.

import { clamp, number } from '../../ground/input/read.ts'
import {
  type Answer,
  type MusicNow,
  type MusicView,
  refuse,
  USUAL_VOLUME,
} from '../../protocol/index.ts'
import type { Room, Seat } from '../tables/room.ts'
import { trackRecord } from './tracks.ts'

/** Played by the pages themselves; each key is one they know how to make. */
const MOODS: MusicView['moods'] = [
  { key: 'tavern', name: 'Tavern', blurb: 'Warm and unhurried, for a room with a fire in it.' },
  { key: 'dungeon', name: 'Dungeon', blurb: 'A low drone and something breathing below.' },
  { key: 'battle', name: 'Battle', blurb: 'Fast drums for when the dice come out.' },
  { key: 'wilds', name: 'Wilds', blurb: 'Open air, slow notes and wind.' },
]

type Musical = Pick<Room, 'music'>

interface Wanted {
  file?: string | undefined
  mood?: string | undefined
  loop: boolean
  volume?: unknown
}

const NOT_HERE = refuse('That track isn’t on this table any more.')

/** What one seat is told. The GM's shelf stays the GM's: a track's name can give a plot away. */
export function publicMusic(room: Musical, seat: Pick<Seat, 'isGM'> | null): MusicView {
  const tracks = seat?.isGM ? (room.music?.tracks ?? []) : []
  return {
    now: room.music?.now ?? null,
    tracks: tracks.map(({ file, label, bytes }) => ({ file, label, bytes })),
    moods: MOODS,
  }
}

/** Without a volume of its own it plays as loud as what it takes over from. */
export function play(room: Musical, { file, mood, loop, volume }: Wanted): Answer {
  const source = file === undefined ? moodSource(mood) : trackSource(room, file)
  if ('error' in source) return source
  const asked = number(volume) ?? room.music?.now?.volume ?? USUAL_VOLUME
  playNow(room, { ...source, startedAt: Date.now(), volume: clamp(asked, 0, 1), loop })
  return { ok: true }
}

function trackSource(room: Musical, file: string) {
  const track = trackRecord(room, file)
  return track ? { file, label: track.label } : NOT_HERE
}

function moodSource(key: string | undefined) {
  const mood = MOODS.find((known) => known.key === key)
  return mood ? { mood: mood.key, label: mood.name } : refuse('Choose a track or a mood to play.')
}

function playNow(room: Musical, now: MusicNow | null): void {
  room.music = { tracks: room.music?.tracks ?? [], now }
}

export function stop(room: Musical): Answer {
  playNow(room, null)
  return { ok: true }
}

export function setVolume(room: Musical, volume: unknown): Answer {
  const now = room.music?.now
  const asked = number(volume)
  if (!now) return refuse('Nothing is playing.')
  if (asked === null) return refuse('That isn’t a volume.')
  playNow(room, { ...now, volume: clamp(asked, 0, 1) })
  return { ok: true }
}

/** Takes a track off the shelf, and off the air when it plays. Its file is deleted apart. */
export function removeTrack(room: Musical, file: string): Answer<{ file: string }> {
  const { music } = room
  if (!music?.tracks.some((track) => track.file === file)) return NOT_HERE
  room.music = {
    tracks: music.tracks.filter((track) => track.file !== file),
    now: music.now?.file === file ? null : music.now,
  }
  return { ok: true, file }
}
