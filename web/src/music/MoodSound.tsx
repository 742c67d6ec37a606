import { useEffect, useEffectEvent } from 'react'
import type { MusicNow } from '../../../protocol/index.ts'
import { isAudioRunning, onAudioRunning } from '../sound/audio-graph.ts'
import { useSettings } from '../stored/settings.ts'
import { currentMood, playMood } from './play-mood.ts'

/** A mood, for as long as this is on the page. */
export function MoodSound({
  mood,
  now: { startedAt, volume },
  onBlocked,
}: {
  mood: string
  now: MusicNow
  onBlocked: (blocked: boolean) => void
}) {
  const { muted } = useSettings().settings
  const level = muted ? 0 : volume
  const start = useEffectEvent(() => {
    onBlocked(!playMood(mood, { startedAt, volume: level }) && !isAudioRunning())
  })
  useEffect(() => {
    start()
    const forget = onAudioRunning(start)
    return () => {
      forget()
      currentMood()?.stop()
    }
  }, [])
  useEffect(() => {
    currentMood()?.setVolume(level)
  }, [level])
  return null
}
