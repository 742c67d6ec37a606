import { type FormEvent, useState } from 'react'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { useAsked } from '../../ui/use-asked.ts'
import { FormProblem } from '../forms/FormProblem.tsx'
import { generalProblem, problemOf } from '../forms/problem-of.ts'
import { PasswordField } from './PasswordField.tsx'

const EMPTY = { email: '', password: '' }

export function ChangeEmailForm({
  pending,
  ownsByEmail,
  onNotice,
}: {
  /** The address that waits to be confirmed. */
  pending: string | null
  /** Their address makes the service theirs. */
  ownsByEmail: boolean
  onNotice: (notice: string) => void
}) {
  const [typed, setTyped] = useState(EMPTY)
  const { busy, refusal, ask: during } = useAsked()

  async function submit(event: FormEvent) {
    event.preventDefault()
    const answer = await during(() => ask('/api/auth/email/change', typed))
    if ('error' in answer) return
    setTyped(EMPTY)
    onNotice(answer.message)
  }

  return (
    <form className="account-form" onSubmit={submit}>
      {pending && (
        <p>
          Waiting for <b>{pending}</b> to be confirmed from the email we sent it.
        </p>
      )}
      {ownsByEmail && (
        <p>
          <b>You own this service by your email address.</b> With another one its desk is closed to
          you, until the service’s settings name that one as <code>QUORVELL_ADMIN_EMAIL</code> and
          it has been started again.
        </p>
      )}
      <PasswordField
        label="New email address"
        type="email"
        autoComplete="email"
        value={typed.email}
        problem={problemOf(refusal, 'email')}
        onChange={(email) => setTyped({ ...typed, email })}
      />
      <PasswordField
        label="Your password"
        autoComplete="current-password"
        value={typed.password}
        problem={problemOf(refusal, 'password')}
        onChange={(password) => setTyped({ ...typed, password })}
      />
      <FormProblem>{generalProblem(refusal)}</FormProblem>
      <Button type="submit" off={busy} disabled={!typed.email.includes('@') || !typed.password}>
        Move my account
      </Button>
      <p className="hint">
        Nothing changes until you open the link we send to the new address. Your current address is
        told either way.
      </p>
    </form>
  )
}
