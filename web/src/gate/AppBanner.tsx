import { useEffect, useState } from 'react'
import { openDownload } from '../service/address.ts'
import { Button } from '../ui/Button.tsx'
import { appBannerDismissed, dismissAppBanner } from './dismissed.ts'
import './AppBanner.css'

/** Sent by a program that shows this page in a window of its own. */
const DISMISS_EVENT = 'quorvell:dismiss-app-banner'

export function AppBanner() {
  const [hidden, setHidden] = useState(appBannerDismissed)
  useEffect(() => {
    const hide = () => setHidden(true)
    window.addEventListener(DISMISS_EVENT, hide)
    // It may have come before this page was listening.
    if (appBannerDismissed()) hide()
    return () => window.removeEventListener(DISMISS_EVENT, hide)
  }, [])
  if (hidden) return null

  const dismiss = () => {
    dismissAppBanner()
    setHidden(true)
  }
  return (
    <aside className="app-banner" aria-label="The Quorvell app">
      <p>
        <b>Playing in your browser?</b> You don’t need anything to join a game — but the app lets
        you host your own.
      </p>
      <div>
        <Button
          size="small"
          onClick={() => {
            openDownload()
            dismiss()
          }}
        >
          Get the app
        </Button>
        <Button size="small" look="quiet" onClick={dismiss}>
          Not now
        </Button>
      </div>
    </aside>
  )
}
