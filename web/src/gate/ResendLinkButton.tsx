import { useState } from 'react'
import { postJson } from '../service/post-json.ts'
import { Button } from '../ui/Button.tsx'
import { useBusy } from '../ui/use-busy.ts'

const FAILED = 'That didn’t work — try again in a moment.'

/** For a host whose e-mail address isn't confirmed yet. */
export function ResendLinkButton() {
  const [busy, during] = useBusy()
  const [outcome, setOutcome] = useState('')
  async function send() {
    const asked = postJson('/api/auth/resend-verification', {}, FAILED).catch(() => null)
    const answer = await during(asked)
    if (answer && 'ok' in answer) {
      setOutcome('Sent. Open the link in it, then press the button above again.')
    } else setOutcome(answer?.error ?? FAILED)
  }
  return (
    <div className="resend-link">
      <Button off={busy} disabled={outcome !== ''} onClick={send}>
        Send me the link again
      </Button>
      <output>{outcome}</output>
    </div>
  )
}
