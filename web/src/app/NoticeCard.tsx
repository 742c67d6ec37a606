import { useState } from 'react'
import { SettingsPanel } from '../settings/SettingsPanel.tsx'
import { Button } from '../ui/Button.tsx'
import { Doorway } from '../ui/Doorway.tsx'
import { LoneCard } from '../ui/LoneCard.tsx'
import { Wordmark } from '../ui/Wordmark.tsx'
import './NoticeCard.css'

/** Why this page is not at its table any more, and the way back. */
export function NoticeCard({
  kind,
  reason,
  color,
  onRejoin,
  onLeave,
  onColor,
}: {
  kind: 'kicked' | 'replaced'
  reason: string
  color: string
  onRejoin: () => void
  onLeave: () => void
  onColor: (color: string) => void
}) {
  const [settings, setSettings] = useState(false)
  const mayReturn = reason.startsWith('The GM asked you to step away')
  return (
    <Doorway>
      <LoneCard>
        <h1>
          <Wordmark />
        </h1>
        {kind === 'replaced' ? (
          <>
            <p>
              You opened this table in another tab or on another device, so your seat moved there.
            </p>
            <Button look="main" onClick={onRejoin}>
              Take the seat back here
            </Button>
          </>
        ) : (
          <>
            <p>{reason || 'The GM removed you from this table.'}</p>
            <div className="notice-actions">
              {mayReturn && (
                <Button look="main" onClick={onRejoin}>
                  Rejoin
                </Button>
              )}
              <Button onClick={onLeave}>Back to the start</Button>
              <Button look="quiet" aria-expanded={settings} onClick={() => setSettings(!settings)}>
                ⚙ Settings
              </Button>
            </div>
            {settings && (
              <SettingsPanel color={color} onColor={onColor} onClose={() => setSettings(false)} />
            )}
          </>
        )}
      </LoneCard>
    </Doorway>
  )
}
