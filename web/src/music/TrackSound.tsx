import { useEffect, useEffectEvent, useRef } from 'react'
import type { MusicNow } from '../../../protocol/index.ts'
import { tableAssetUrl } from '../service/relay.ts'
import { useSettings } from '../stored/settings.ts'
import { placeInTrack } from './place-in-track.ts'

/** One of the GM's own tracks, at the place where everybody else is. */
export function TrackSound({
  tableId,
  file,
  now: { startedAt, volume, loop },
  onBlocked,
}: {
  tableId: string
  file: string
  now: MusicNow
  onBlocked: (blocked: boolean) => void
}) {
  const track = useRef<HTMLAudioElement>(null)
  const { settings } = useSettings()

  const listen = useEffectEvent(() => {
    const { current: element } = track
    if (!element) return
    const place = placeInTrack((Date.now() - startedAt) / 1000, element.duration, loop)
    if (place === null) return onBlocked(false)
    element.currentTime = place
    if (!element.paused) return
    element.play().then(
      () => onBlocked(false),
      // A file that can't be played is no reason to click anywhere.
      ({ name }: Error) => onBlocked(name === 'NotAllowedError'),
    )
  })
  useEffect(() => {
    const tryAgain = () => {
      if (track.current?.paused) listen()
    }
    window.addEventListener('pointerdown', tryAgain)
    return () => window.removeEventListener('pointerdown', tryAgain)
  }, [])

  const { muted } = settings
  const level = settings.volume * settings.musicVolume * volume
  useEffect(() => {
    if (!track.current) return
    track.current.volume = Math.min(1, Math.max(0, level))
    // Some phones leave the volume to their own buttons.
    track.current.muted = muted
  }, [muted, level])
  return (
    // biome-ignore lint/a11y/useMediaCaption: it is music
    <audio
      ref={track}
      src={tableAssetUrl(tableId, 'music', file)}
      loop={loop}
      onLoadedMetadata={listen}
    />
  )
}
