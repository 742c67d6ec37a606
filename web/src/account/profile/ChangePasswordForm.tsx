import { type FormEvent, useState } from 'react'
import type { PublicAccount } from '../../../../protocol/accounts.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { useAsked } from '../../ui/use-asked.ts'
import { FormProblem } from '../forms/FormProblem.tsx'
import { generalProblem, problemOf } from '../forms/problem-of.ts'
import { PasswordField } from './PasswordField.tsx'

const EMPTY = { current: '', password: '', passwordConfirm: '' }

export function ChangePasswordForm({
  onNotice,
  onAccount,
}: {
  onNotice: (notice: string) => void
  onAccount: (account: PublicAccount) => void
}) {
  const [typed, setTyped] = useState(EMPTY)
  const { busy, refusal, ask: during } = useAsked()

  async function submit(event: FormEvent) {
    event.preventDefault()
    const answer = await during(() => ask('/api/auth/password', typed))
    if ('error' in answer) return
    setTyped(EMPTY)
    onAccount(answer.account)
    const { stoppedMove } = answer
    const stopped = stoppedMove
      ? ` The move of your account to ${stoppedMove} was stopped, too. If you still want it, ask for it again.`
      : ''
    onNotice(
      `Password changed. Every other device was signed out, and we emailed you to say so.${stopped}`,
    )
  }

  return (
    <form className="account-form" onSubmit={submit}>
      <PasswordField
        label="Current password"
        autoComplete="current-password"
        value={typed.current}
        problem={problemOf(refusal, 'current')}
        onChange={(current) => setTyped({ ...typed, current })}
      />
      <PasswordField
        label="New password"
        autoComplete="new-password"
        value={typed.password}
        problem={problemOf(refusal, 'password')}
        onChange={(password) => setTyped({ ...typed, password })}
      />
      <PasswordField
        label="Confirm new password"
        autoComplete="new-password"
        value={typed.passwordConfirm}
        problem={problemOf(refusal, 'passwordConfirm')}
        onChange={(passwordConfirm) => setTyped({ ...typed, passwordConfirm })}
      />
      <FormProblem>{generalProblem(refusal)}</FormProblem>
      <Button type="submit" off={busy} disabled={Object.values(typed).includes('')}>
        Change password
      </Button>
    </form>
  )
}
