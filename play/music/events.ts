import { TABLES_DIR } from '../../ground/files/folders.ts'
import { text, type Untrusted } from '../../ground/input/read.ts'
import type { Answer } from '../../protocol/index.ts'
import { type Connection, RUNS_ENCOUNTER } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import type { Here, Room } from '../tables/room.ts'
import { play, removeTrack, setVolume, stop } from './music.ts'
import { removeFile } from './tracks.ts'

export function registerMusicEvents(
  connection: Connection,
  core: Pick<Core, 'saveTable' | 'pushRoom'>,
): void {
  const change =
    (make: (room: Room, payload: Untrusted) => Answer) =>
    (payload: Untrusted, { room }: Here) => {
      const answer = make(room, payload)
      if (answer.ok) {
        core.saveTable(room)
        core.pushRoom(room)
      }
      return answer
    }

  connection.on(
    'gm:music:play',
    RUNS_ENCOUNTER,
    change((room, { file, mood, loop, volume }) =>
      play(room, {
        file: typeof file === 'string' ? file : undefined,
        mood: typeof mood === 'string' ? mood : undefined,
        loop: loop !== false,
        volume,
      }),
    ),
  )
  connection.on('gm:music:stop', RUNS_ENCOUNTER, change(stop))
  connection.on(
    'gm:music:volume',
    RUNS_ENCOUNTER,
    change((room, { volume }) => setVolume(room, volume)),
  )
  connection.on(
    'gm:music:remove',
    RUNS_ENCOUNTER,
    change((room, { file }) => {
      const removed = removeTrack(room, text(file))
      if (!removed.ok) return removed
      // Not before its save: after a crash the old shelf is back.
      core.saveTable(room, () => removeFile(TABLES_DIR, room.id, removed.file))
      return removed
    }),
  )
}
