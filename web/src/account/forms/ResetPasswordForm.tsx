import { type FormEvent, useState } from 'react'
import type { AccountConfig } from '../../../../protocol/accounts.ts'
import type { Answered, ServiceRefusal } from '../../../../protocol/service.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { useBusy } from '../../ui/use-busy.ts'
import { CaptchaWidget } from '../bot-check/CaptchaWidget.tsx'
import { useCaptcha } from '../bot-check/use-captcha.ts'
import { FormProblem } from './FormProblem.tsx'
import { areReady, NewPassword, NO_PASSWORDS } from './NewPassword.tsx'

/** For whoever opened a mailed link. It signs nobody in. */
export function ResetPasswordForm({
  config: { passwordMin },
  token,
  onDone,
  siteKey = null,
}: {
  config: Pick<AccountConfig, 'passwordMin'>
  token: string
  onDone: (done: Pick<Answered<'/api/auth/reset'>, 'mustSignIn' | 'username'>) => void
  siteKey?: string | null
}) {
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const [refusal, setRefusal] = useState<ServiceRefusal | null>(null)
  const [busy, during] = useBusy()
  const captcha = useCaptcha(siteKey)

  async function submit(event: FormEvent) {
    event.preventDefault()
    const answer = await during(ask('/api/auth/reset', { token, ...passwords, ...captcha.body }))
    if ('mustSignIn' in answer) return onDone(answer)
    captcha.again()
    setRefusal(answer)
  }

  return (
    <form className="account-form" onSubmit={submit}>
      <NewPassword
        labels={['New password', 'Confirm new password']}
        min={passwordMin}
        value={passwords}
        fields={refusal?.fields}
        autoFocus
        onChange={setPasswords}
      />
      <FormProblem>{refusal?.error}</FormProblem>
      <CaptchaWidget action="reset" {...captcha.widget} />
      <Button type="submit" look="main" off={busy} disabled={!areReady(passwords, passwordMin)}>
        Set my new password
      </Button>
      <p className="hint">
        This signs you out everywhere, including here — you’ll sign in with the new password
        straight afterwards.
      </p>
    </form>
  )
}
