import { type FormEvent, useState } from 'react'
import type { PublicAccount } from '../../../../protocol/accounts.ts'
import { CODE_DIGITS } from '../../../../protocol/index.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { Field } from '../../ui/Field.tsx'
import { useBusy } from '../../ui/use-busy.ts'
import { FormProblem } from './FormProblem.tsx'

/** With a space between its halves, as the mail shows it to some. */
const LONGEST = CODE_DIGITS + 1

/** The password was right. A code from the account's inbox shows that the browser is its owner's too. */
export function DeviceCodeForm({
  challenge,
  sentTo,
  remember,
  onDone,
  onCancel,
}: {
  challenge: string
  sentTo: string
  remember: boolean
  onDone: (account: PublicAccount) => void
  onCancel: () => void
}) {
  const [code, setCode] = useState('')
  const [trustDevice, setTrustDevice] = useState(true)
  const [error, setError] = useState('')
  const [busy, during] = useBusy()

  async function submit(event: FormEvent) {
    event.preventDefault()
    if (code.replaceAll(' ', '').length !== CODE_DIGITS) {
      return setError('The code is six digits — check the newest email.')
    }
    const wanted = { challenge, code, trustDevice, remember }
    const answer = await during(ask('/api/auth/login/code', wanted, 'That code didn’t work.'))
    if ('account' in answer) onDone(answer.account)
    else setError(answer.error)
  }

  return (
    <form className="account-form" onSubmit={submit}>
      <p>
        That password was right. This device is new to your account, so we emailed a six-digit code
        to <b>{sentTo}</b>.
      </p>
      <Field label="Code from the email">
        <input
          className="input"
          // biome-ignore lint/a11y/noAutofocus: it is all that is left to do
          autoFocus
          required
          inputMode="numeric"
          autoComplete="one-time-code"
          value={code}
          onChange={({ target }) => setCode(target.value.replace(/[^\d ]/g, '').slice(0, LONGEST))}
        />
      </Field>
      <CheckBox
        label="Trust this device"
        note="Untick on a shared or borrowed computer — it will ask for a code every time."
        checked={trustDevice}
        onChange={setTrustDevice}
      />
      <FormProblem>{error}</FormProblem>
      <Button type="submit" look="main" off={busy}>
        Finish signing in
      </Button>
      <p className="hint">
        Didn’t get it? Check spam, then{' '}
        <Button look="link" onClick={onCancel}>
          start again
        </Button>{' '}
        for a new code. If you weren’t trying to sign in, somebody has your password — change it.
      </p>
    </form>
  )
}
