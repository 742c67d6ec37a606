import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { useBusy } from '../../ui/use-busy.ts'

export function ResendConfirmation({ onDone }: { onDone: (line: string) => void }) {
  const [busy, during] = useBusy()
  async function send() {
    const answer = await during(ask('/api/auth/resend-verification', {}))
    if ('error' in answer) onDone(answer.error)
    // From another device, while this page still shows the account as it was.
    else if (answer.already) onDone('Your address is confirmed already.')
    else onDone('Sent another confirmation link.')
  }
  return (
    <p>
      <Button look="link" off={busy} onClick={send}>
        Send the confirmation email again
      </Button>
    </p>
  )
}
