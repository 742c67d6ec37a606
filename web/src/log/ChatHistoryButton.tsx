import { Button } from '../ui/Button.tsx'

/** Puts what was said before this page joined in front of the log. */
export function ChatHistoryButton({ count, onShow }: { count: number; onShow: () => void }) {
  if (count === 0) return null
  return (
    <Button look="link" className="log-history" onClick={onShow}>
      Chat history · {count === 1 ? '1 earlier message' : `${count} earlier messages`}
    </Button>
  )
}
