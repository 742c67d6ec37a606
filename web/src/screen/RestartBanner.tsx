import { useEffect, useState } from 'react'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { secondsLeft, spelled } from './restart-countdown.ts'

export function RestartBanner({
  table,
  onOpenSettings,
}: {
  table: TableHandle
  onOpenSettings: () => void
}) {
  const info = table.use(({ restartInfo }) => restartInfo)
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!info) return
    setNow(Date.now())
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [info])
  if (!info) return null
  return (
    <p className="table-banner" role="status">
      <span>
        🔄 Quorvell is updating — restarting in{' '}
        {/* Not read out anew every second, as the rest of the line would be. */}
        <span role="timer">{spelled(secondsLeft(info, now))}</span>. You'll be reconnected
        automatically and nothing is lost.
      </span>
      <Button size="small" onClick={onOpenSettings}>
        ⚙ Settings
      </Button>
    </p>
  )
}
