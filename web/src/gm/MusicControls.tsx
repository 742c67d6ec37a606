import { useState } from 'react'
import { isRecord } from '../../../engine/records.ts'
import { MAX_UPLOAD, refused, USUAL_VOLUME } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { kept } from '../table/kept.ts'
import { latestOnly } from '../table/latest-only.ts'
import { sendFile } from '../table/send-file.ts'
import type { TableState } from '../table/types.ts'
import { Button } from '../ui/Button.tsx'
import { CheckBox } from '../ui/CheckBox.tsx'
import { FileButton } from '../ui/FileButton.tsx'
import { PanelPart } from '../ui/PanelPart.tsx'
import { Row, Rows } from '../ui/Rows.tsx'
import { Slider } from '../ui/Slider.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { useNotice } from '../ui/use-notice.ts'

const MEGABYTE = 1_048_576
const SAID_FOR_MS = 4000
/** Chat and turns share what a page may send in a second. */
const VOLUME_EVERY_MS = 1000

const musicOf = kept(({ room }: TableState) => room?.music)

/** What everybody at the table hears. */
export function MusicControls({ table }: { table: TableHandle }) {
  const music = table.use(musicOf)
  const tableId = table.use(({ room, roomId }) => room?.id ?? roomId)
  const { busy, problem, ask, heard } = useAsked()
  const [loop, setLoop] = useState(true)
  const [sending, setSending] = useState('')
  const [added, tell] = useNotice(SAID_FOR_MS)
  /** Where the slider was moved to, until the table plays that loud. */
  const [moved, setMoved] = useState<number | null>(null)
  const [sendVolume] = useState(() =>
    latestOnly(async (volume: number) => {
      heard(await table.gm('gm:music:volume', { volume }))
      setMoved((now) => (now === volume ? null : now))
    }, VOLUME_EVERY_MS),
  )

  async function add(file: File) {
    setSending(`Sending ${file.name}…`)
    const late = 'The upload didn’t arrive.'
    const answer = await ask(() =>
      sendFile(tableId, 'music', file, late, `${late} Try again in a moment.`),
    )
    setSending('')
    const track = 'track' in answer && isRecord(answer.track) ? answer.track : {}
    if (!refused(answer)) tell(`${track.label || 'The track'} is on the shelf.`)
  }
  const { now = null, tracks = [], moods = [] } = music ?? {}
  return (
    <PanelPart title="Music">
      {now ? (
        <div className="gm-playing">
          <p>
            🎵 {now.label}
            {now.mood ? ' (mood)' : now.loop && ' · looping'}
          </p>
          <Button asks off={busy} onClick={() => ask(() => table.gm('gm:music:stop', {}))}>
            Stop
          </Button>
        </div>
      ) : (
        <p className="hint">Nothing playing. Everybody at the table hears what you start here.</p>
      )}
      <Slider
        label="Table volume"
        value={moved ?? now?.volume ?? USUAL_VOLUME}
        disabled={busy || !now}
        onChange={(volume) => {
          setMoved(volume)
          sendVolume(volume)
        }}
      />
      <p className="hint">Moods — made by the app, nothing to import:</p>
      <div className="gm-buttons">
        {moods.map(({ key, name, blurb }) => (
          <Button
            key={key}
            title={blurb}
            aria-pressed={now?.mood === key}
            asks
            off={busy}
            onClick={() => ask(() => table.gm('gm:music:play', { mood: key }))}
          >
            {name}
          </Button>
        ))}
      </div>
      <p className="hint">
        Your tracks (Pro and up — MP3, OGG, WAV, FLAC or M4A, up to {MAX_UPLOAD.music / MEGABYTE} MB
        each):
      </p>
      {tracks.length > 0 && (
        <Rows label="Your tracks">
          {tracks.map(({ file, label, bytes }) => {
            const playing = now?.file === file
            return (
              <Row key={file} name={label} facts={`${(bytes / MEGABYTE).toFixed(1)} MB`}>
                <Button
                  size="small"
                  aria-pressed={playing}
                  asks
                  off={busy}
                  onClick={() => ask(() => table.gm('gm:music:play', { file, loop }))}
                >
                  {playing ? 'Playing' : 'Play'}
                </Button>
                <Button
                  look="quiet"
                  size="icon"
                  aria-label={`Remove ${label}`}
                  asks
                  off={busy}
                  onClick={() => {
                    if (window.confirm(`Remove "${label}" from this table?`)) {
                      ask(() => table.gm('gm:music:remove', { file }))
                    }
                  }}
                >
                  ✕
                </Button>
              </Row>
            )
          })}
        </Rows>
      )}
      <div className="gm-buttons">
        <FileButton accept="audio/*,.mp3,.ogg,.wav,.flac,.m4a" off={busy} onFile={add}>
          + Import a track
        </FileButton>
        <CheckBox label="Loop" checked={loop} disabled={busy} onChange={setLoop} />
      </div>
      {(sending || added) && <p role="status">{sending || added}</p>}
      {problem && (
        <p className="hint" role="alert">
          {problem}
        </p>
      )}
    </PanelPart>
  )
}
