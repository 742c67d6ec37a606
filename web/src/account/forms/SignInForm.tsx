import { type FormEvent, useEffect, useState } from 'react'
import type { NeedsCode, PublicAccount } from '../../../../protocol/accounts.ts'
import { MAX_EMAIL } from '../../../../protocol/index.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { Field } from '../../ui/Field.tsx'
import { useBusy } from '../../ui/use-busy.ts'
import { CaptchaWidget } from '../bot-check/CaptchaWidget.tsx'
import { useCaptcha } from '../bot-check/use-captcha.ts'
import { accountPage } from '../page-address.ts'
import { DeviceCodeForm } from './DeviceCodeForm.tsx'
import { FormProblem } from './FormProblem.tsx'
import { MagicLinkForm } from './MagicLinkForm.tsx'
import { RevealPasswordField } from './RevealPasswordField.tsx'

const FORGOTTEN = '/forgotten-password'

export function SignInForm({
  initialLogin = '',
  onDone,
  startForgot = false,
  siteKey = null,
}: {
  /** Whose password was just set, and is all that is left to type. */
  initialLogin?: string
  onDone: (account: PublicAccount) => void
  /** Goes on to the page for a forgotten password. */
  startForgot?: boolean
  siteKey?: string | null
}) {
  const [login, setLogin] = useState(initialLogin)
  const [password, setPassword] = useState('')
  const [remember, setRemember] = useState(true)
  /** It stays until the next answer, or the button below it would jump away from under the mouse. */
  const [error, setError] = useState('')
  const [pending, setPending] = useState<NeedsCode | null>(null)
  const [byLink, setByLink] = useState(false)
  const [busy, during] = useBusy()
  const captcha = useCaptcha(siteKey)
  useEffect(() => {
    if (startForgot) location.assign(accountPage(FORGOTTEN))
  }, [startForgot])

  async function submit(event: FormEvent) {
    event.preventDefault()
    const answer = await during(
      ask('/api/auth/login', { login, password, remember, ...captcha.body }),
    )
    if ('account' in answer) return onDone(answer.account)
    if ('needsCode' in answer) {
      setPassword('')
      setError('')
      return setPending(answer)
    }
    captcha.again()
    setError(answer.error)
  }

  if (startForgot) return null
  if (pending) {
    return (
      <DeviceCodeForm
        challenge={pending.challenge}
        sentTo={pending.sentTo}
        remember={remember}
        onDone={onDone}
        onCancel={() => setPending(null)}
      />
    )
  }
  return (
    <>
      <form className="account-form" onSubmit={submit}>
        <Field label="Username or email">
          <input
            className="input"
            // biome-ignore lint/a11y/noAutofocus: whoever comes here came to type
            autoFocus={!initialLogin}
            required
            maxLength={MAX_EMAIL}
            autoComplete="username"
            autoCapitalize="none"
            spellCheck={false}
            value={login}
            onChange={(event) => setLogin(event.target.value)}
          />
        </Field>
        <RevealPasswordField
          autoComplete="current-password"
          autoFocus={initialLogin !== ''}
          value={password}
          onChange={setPassword}
        />
        <CheckBox
          label="Keep me signed in"
          note="Untick on a shared computer — you’ll be signed out when the browser closes."
          checked={remember}
          onChange={setRemember}
        />
        <FormProblem>{error}</FormProblem>
        <CaptchaWidget action="signin" {...captcha.widget} />
        <Button type="submit" look="main" off={busy} disabled={!login || !password}>
          Sign in
        </Button>
        <p className="account-ways">
          <a href={accountPage(FORGOTTEN)}>Forgot your password?</a>
          <Button look="link" aria-expanded={byLink} onClick={() => setByLink(!byLink)}>
            Email me a sign-in link
          </Button>
        </p>
      </form>
      {byLink && <MagicLinkForm initialEmail={login} siteKey={siteKey} autoFocus />}
    </>
  )
}
