import { type FormEvent, useEffect, useRef, useState } from 'react'
import { postJson } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { CopyButton } from '../../ui/CopyButton.tsx'
import { useAsked } from '../../ui/use-asked.ts'

/** An address that is shown whole only to who knows the password, and not to who looks over a shoulder. */
export function RevealEmail({ masked }: { masked: string }) {
  const [asking, setAsking] = useState(false)
  const [password, setPassword] = useState('')
  const [email, setEmail] = useState('')
  const { busy, problem, ask: during, heard } = useAsked()
  // It lost the focus while the password was checked.
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (problem) input.current?.focus()
  }, [problem])

  function close() {
    setAsking(false)
    setPassword('')
    heard({})
  }
  async function submit(event: FormEvent) {
    event.preventDefault()
    const answer = await during(() => postJson('/api/auth/email', { password }).catch(notAsked))
    setPassword('')
    if ('error' in answer) return
    setEmail(answer.email)
    setAsking(false)
  }

  if (email) {
    return (
      <span className="reveal-email">
        {email} <CopyButton text={email}>Copy</CopyButton>
        <Button size="small" look="quiet" onClick={() => setEmail('')}>
          Hide
        </Button>
      </span>
    )
  }
  if (!asking) {
    return (
      <span className="reveal-email">
        {masked || '•••'}{' '}
        <Button size="small" look="quiet" onClick={() => setAsking(true)}>
          Show
        </Button>
      </span>
    )
  }
  return (
    <form className="reveal-email" onSubmit={submit}>
      <input
        ref={input}
        className="input"
        type="password"
        // biome-ignore lint/a11y/noAutofocus: it was asked for a moment ago
        autoFocus
        maxLength={256}
        placeholder="your password"
        aria-label="Your password, to show your email address"
        autoComplete="current-password"
        disabled={busy}
        value={password}
        onChange={(event) => setPassword(event.target.value)}
      />
      <Button type="submit" off={busy} disabled={!password}>
        {busy ? 'Checking…' : 'Show it'}
      </Button>
      <Button look="quiet" onClick={close}>
        Cancel
      </Button>
      {problem && <span role="alert">{problem}</span>}
    </form>
  )
}

const notAsked = (fault: unknown) => ({
  error: `Couldn’t ask the server (${fault instanceof Error ? fault.message : fault}).`,
})
