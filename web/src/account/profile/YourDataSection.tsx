import { type FormEvent, useState } from 'react'
import type { PublicAccount } from '../../../../protocol/accounts.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { Field } from '../../ui/Field.tsx'
import { useAsked } from '../../ui/use-asked.ts'
import { FormProblem } from '../forms/FormProblem.tsx'
import { PasswordField } from './PasswordField.tsx'

/** A copy of everything to take home, and the way out. */
export function YourDataSection({
  account: { username },
  onGone,
  onNotice,
}: {
  account: PublicAccount
  onGone: () => void
  onNotice: (notice: string) => void
}) {
  const [password, setPassword] = useState('')
  const [confirm, setConfirm] = useState('')
  const { busy, problem, ask: during } = useAsked()

  async function leave(event: FormEvent) {
    event.preventDefault()
    const answer = await during(() => ask('/api/auth/delete', { password, confirm }))
    setPassword('')
    if (!('error' in answer)) onGone()
  }

  return (
    <>
      <p>A copy of everything your account holds, as a file.</p>
      <Button
        onClick={() =>
          download(`quorvell-${username}.json`).catch(() =>
            onNotice('Couldn’t make the copy. Try again in a moment.'),
          )
        }
      >
        Download my data
      </Button>
      <details className="profile-leave">
        <summary>Delete my account</summary>
        <form className="account-form" onSubmit={leave}>
          <p>
            This can’t be undone. Your membership ends, you’re signed out everywhere, and your forum
            posts stay without your name.
          </p>
          <PasswordField
            label="Password"
            autoComplete="current-password"
            value={password}
            problem={undefined}
            onChange={setPassword}
          />
          <Field
            label={
              <>
                Type your username, <b>{username}</b>, to confirm
              </>
            }
          >
            <input
              className="input"
              autoComplete="off"
              autoCapitalize="none"
              spellCheck={false}
              value={confirm}
              onChange={(event) => setConfirm(event.target.value)}
            />
          </Field>
          <FormProblem>{problem}</FormProblem>
          <Button
            type="submit"
            look="danger"
            off={busy}
            disabled={!password || confirm.trim() !== username}
          >
            Delete my account
          </Button>
        </form>
      </details>
    </>
  )
}

const KEPT_FOR_MS = 1000

async function download(name: string): Promise<void> {
  const response = await fetch('/api/auth/export', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: '{}',
  })
  if (!response.ok) throw new Error(response.statusText)
  const address = URL.createObjectURL(await response.blob())
  Object.assign(document.createElement('a'), { href: address, download: name }).click()
  setTimeout(() => URL.revokeObjectURL(address), KEPT_FOR_MS)
}
