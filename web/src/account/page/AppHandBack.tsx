import { useState } from 'react'
import { postJson } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'

/**
 * Lets the desktop app in that sent its person here to sign in. Anybody can make such an address and send it to
 * somebody, so nothing happens before they say that it was them.
 */
export function AppHandBack({ code, username }: { code: string; username: string }) {
  const [state, setState] = useState<'asking' | 'passing' | 'passed' | 'failed'>('asking')

  async function pass() {
    setState('passing')
    const answer = await postJson('/api/auth/app/claim', { code }).catch(() => null)
    setState(answer && 'ok' in answer ? 'passed' : 'failed')
  }

  if (state === 'asking') {
    return (
      <div className="account-form">
        <p id="app-hand-back">
          Let the Quorvell app sign in as <b>{username}</b>? Only if it opened this page.
        </p>
        <Button look="main" aria-describedby="app-hand-back" onClick={pass}>
          Let the app sign in
        </Button>
      </div>
    )
  }
  if (state === 'failed') {
    return (
      <p className="account-problem" role="alert">
        Quorvell couldn’t be told about this. Go back to the app and press Sign in again.
      </p>
    )
  }
  return (
    <p className="account-notice" role="status">
      {state === 'passing'
        ? 'Passing this back to Quorvell…'
        : 'Quorvell has you signed in. You can close this tab and go back to the app.'}
    </p>
  )
}
