import { type FormEvent, type ReactNode, useState } from 'react'
import { MAX_EMAIL } from '../../../../protocol/index.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { Field } from '../../ui/Field.tsx'
import { useBusy } from '../../ui/use-busy.ts'
import { CaptchaWidget } from '../bot-check/CaptchaWidget.tsx'
import { useCaptcha } from '../bot-check/use-captcha.ts'
import './forms.css'

/** What each kind of link is asked for with. */
const KINDS = {
  signin: { address: '/api/auth/magic', words: 'Email me a sign-in link', look: 'plain' },
  forgot: { address: '/api/auth/forgot', words: 'Send me a link', look: 'main' },
} as const

/** Has a link mailed to an address. The service answers alike whether or not anybody has an account there. */
export function AskForLinkForm({
  kind,
  initialEmail = '',
  siteKey,
  autoFocus = false,
  onAnswer,
  children,
}: {
  kind: keyof typeof KINDS
  initialEmail?: string
  siteKey: string | null
  autoFocus?: boolean
  onAnswer: (sentence: string) => void
  children?: ReactNode
}) {
  const [email, setEmail] = useState(initialEmail)
  const [busy, during] = useBusy()
  const captcha = useCaptcha(siteKey)
  const { address, words, look } = KINDS[kind]

  async function submit(event: FormEvent) {
    event.preventDefault()
    const answer = await during(ask(address, { email, ...captcha.body }))
    captcha.again()
    onAnswer('error' in answer ? answer.error : answer.message)
  }

  return (
    <form className="account-form" onSubmit={submit}>
      <Field label="Email address">
        <input
          className="input"
          type="email"
          // biome-ignore lint/a11y/noAutofocus: where it is what the page is for
          autoFocus={autoFocus}
          required
          maxLength={MAX_EMAIL}
          autoComplete="email"
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
      </Field>
      <CaptchaWidget action={kind} {...captcha.widget} />
      <Button type="submit" look={look} off={busy} disabled={!email.includes('@')}>
        {words}
      </Button>
      {children}
    </form>
  )
}
