import { useState } from 'react'
import type { MusicNow } from '../../../protocol/index.ts'
import { getAudioContext } from '../sound/audio-graph.ts'
import { updateSettings, useSettings } from '../stored/settings.ts'
import type { TableHandle } from '../table/handle.ts'
import { kept } from '../table/kept.ts'
import type { TableState } from '../table/types.ts'
import { Button } from '../ui/Button.tsx'
import { TOUCH, useMedia } from '../ui/use-media.ts'
import { MoodSound } from './MoodSound.tsx'
import { TrackSound } from './TrackSound.tsx'
import './TableMusicPlayer.css'

const nowOf = kept(({ room }: TableState) => room?.music.now ?? null)

/** What the GM plays, for who wants to hear it, as loud as they like. */
export function TableMusicPlayer({ table }: { table: TableHandle }) {
  const now = table.use(nowOf)
  const tableId = table.use(({ room }) => room?.id ?? '')
  const { audioConsent } = useSettings().settings
  if (!now || audioConsent === 'denied') return null
  if (audioConsent === 'ask') return <Question />
  const { file, mood, startedAt } = now
  return <Playing key={`${file ?? mood}:${startedAt}`} tableId={tableId} now={now} />
}

function Question() {
  return (
    <div className="table-music" role="alertdialog" aria-label="Table music" data-layer>
      <p>🎵 The table has music playing. Turn your sound on for it?</p>
      <Button
        size="small"
        onClick={() => {
          // Browsers let a page be heard that asks for it while somebody presses a button.
          getAudioContext()
          updateSettings({ audioConsent: 'granted' })
        }}
      >
        🔊 Allow sound
      </Button>
      <Button look="quiet" size="small" onClick={() => updateSettings({ audioConsent: 'denied' })}>
        Not now
      </Button>
    </div>
  )
}

/** iPhones learned to play these with iOS 18.4. */
const isUnknown = (file = '') =>
  file.endsWith('.ogg') && document.createElement('audio').canPlayType('audio/ogg') === ''

function Playing({ tableId, now }: { tableId: string; now: MusicNow }) {
  const { muted, musicVolume } = useSettings().settings
  const touch = useMedia(TOUCH)
  /** The browser keeps the page silent until somebody touches it. */
  const [blocked, setBlocked] = useState(false)
  return (
    <div className="table-music">
      {now.file ? (
        <TrackSound tableId={tableId} file={now.file} now={now} onBlocked={setBlocked} />
      ) : (
        <MoodSound mood={now.mood ?? ''} now={now} onBlocked={setBlocked} />
      )}
      <p role="status">
        <span>🎵 {now.label}</span>
        {blocked && <small>{touch ? 'tap' : 'click'} anywhere to hear it</small>}
        {isUnknown(now.file) && <small>this device can’t play it</small>}
      </p>
      <Button
        look="quiet"
        size="icon"
        aria-label={muted ? 'Unmute' : 'Mute'}
        onClick={() => updateSettings({ muted: !muted })}
      >
        {muted ? '🔇' : '🔊'}
      </Button>
      <input
        type="range"
        min={0}
        max={1}
        step={0.05}
        aria-label="Music volume"
        title="Your music volume -- yours alone, nobody else's changes"
        disabled={muted}
        value={musicVolume}
        onChange={({ target }) => updateSettings({ musicVolume: target.valueAsNumber })}
      />
    </div>
  )
}
