import { Button } from '../../ui/Button.tsx'
import type { Sharing } from './use-share.ts'

export function ShareButton({ state, onShare }: Pick<Sharing, 'state'> & { onShare: () => void }) {
  return (
    <Button asks size="small" onClick={onShare}>
      {state === 'done' ? '✓ In the chat' : '💬 Share to chat'}
    </Button>
  )
}
