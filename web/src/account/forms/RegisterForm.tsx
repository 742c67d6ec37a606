import { type FormEvent, useEffect, useRef, useState } from 'react'
import type { AccountConfig, PublicAccount } from '../../../../protocol/accounts.ts'
import { MAX_EMAIL, MAX_USERNAME } from '../../../../protocol/index.ts'
import type { ServiceRefusal } from '../../../../protocol/service.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { Field } from '../../ui/Field.tsx'
import { NewTabLink } from '../../ui/NewTabLink.tsx'
import { useBusy } from '../../ui/use-busy.ts'
import { CaptchaWidget } from '../bot-check/CaptchaWidget.tsx'
import { useCaptcha } from '../bot-check/use-captcha.ts'
import { FormProblem } from './FormProblem.tsx'
import { areReady, NewPassword, NO_PASSWORDS, Problems } from './NewPassword.tsx'
import { passwordLength } from './new-password.ts'
import { problemOf } from './problem-of.ts'
import { usePasswordCheck } from './use-password-check.ts'

export function RegisterForm({
  config: { passwordMin },
  onDone,
  siteKey = null,
}: {
  config: Pick<AccountConfig, 'passwordMin'>
  onDone: (account: PublicAccount, verificationSent: boolean) => void
  siteKey?: string | null
}) {
  const [username, setUsername] = useState('')
  const [email, setEmail] = useState('')
  const [passwords, setPasswords] = useState(NO_PASSWORDS)
  const [acceptTerms, setAcceptTerms] = useState(false)
  const [marketingOptIn, setMarketingOptIn] = useState(false)
  const [refusal, setRefusal] = useState<ServiceRefusal | null>(null)
  const [busy, during] = useBusy()
  const captcha = useCaptcha(siteKey)
  const problems = usePasswordCheck(passwords.password, username, email)

  // What has to be put right may lie far above the button.
  const form = useRef<HTMLFormElement>(null)
  useEffect(() => {
    if (refusal) form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus()
  }, [refusal])

  const fields = refusal?.fields
  const longEnough = passwordLength(passwords.password) >= passwordMin
  const ready =
    username && email && acceptTerms && areReady(passwords, passwordMin) && !problems?.length

  async function submit(event: FormEvent) {
    event.preventDefault()
    const payload = { username, email, ...passwords, acceptTerms, marketingOptIn, ...captcha.body }
    const answer = await during(ask('/api/auth/register', payload))
    if ('account' in answer) return onDone(answer.account, answer.verificationSent)
    captcha.again()
    setRefusal(answer)
  }

  return (
    <form ref={form} className="account-form" onSubmit={submit}>
      <Field label="Username" problem={problemOf(refusal, 'username')}>
        <input
          className="input"
          // biome-ignore lint/a11y/noAutofocus: whoever comes here came to type
          autoFocus
          required
          maxLength={MAX_USERNAME}
          autoComplete="username"
          autoCapitalize="none"
          spellCheck={false}
          aria-invalid={fields?.username ? true : undefined}
          value={username}
          onChange={(event) => setUsername(event.target.value)}
        />
      </Field>
      <Field label="Email" problem={problemOf(refusal, 'email')}>
        <input
          className="input"
          type="email"
          required
          maxLength={MAX_EMAIL}
          autoComplete="email"
          aria-invalid={fields?.email ? true : undefined}
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
      </Field>
      <NewPassword
        labels={['Password', 'Confirm password']}
        min={passwordMin}
        value={passwords}
        fields={fields}
        onChange={setPasswords}
      >
        {longEnough && !problems?.length && (
          <p data-met={problems ? true : undefined}>{problems ? 'Looks good' : 'Checking…'}</p>
        )}
        <Problems of={problems ?? []} />
      </NewPassword>
      <p className="hint">
        A few unrelated words make a strong password that’s easy to remember. No special characters
        required.
      </p>
      <CheckBox
        label={
          <>
            I agree to the <NewTabLink href="/terms">Terms of Service</NewTabLink> and the{' '}
            <NewTabLink href="/privacy">Privacy Policy</NewTabLink>.
          </>
        }
        checked={acceptTerms}
        problem={problemOf(refusal, 'acceptTerms')}
        onChange={setAcceptTerms}
      />
      <CheckBox
        label="Email me occasionally about new features."
        note="Optional, and you can turn it off any time."
        checked={marketingOptIn}
        onChange={setMarketingOptIn}
      />
      <FormProblem>{refusal?.error}</FormProblem>
      <CaptchaWidget action="signup" {...captcha.widget} />
      <Button type="submit" look="main" off={busy} disabled={!ready}>
        Create account
      </Button>
    </form>
  )
}
