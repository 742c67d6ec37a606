import type { ReactNode } from 'react'
import type { ServiceRefusal } from '../../../../protocol/service.ts'
import { type Match, matchOf, passwordLength } from './new-password.ts'
import { RevealPasswordField } from './RevealPasswordField.tsx'
import './NewPassword.css'

export interface Passwords {
  password: string
  passwordConfirm: string
}

export const NO_PASSWORDS: Passwords = { password: '', passwordConfirm: '' }

const WORDS: Record<Match, string> = {
  same: 'Passwords match',
  'so far': 'Keep typing…',
  different: 'The two passwords don’t match.',
}

/** Whether the form may be sent as far as the passwords go. */
export const areReady = ({ password, passwordConfirm }: Passwords, min: number) =>
  passwordLength(password) >= min && passwordConfirm === password

/** A new password, typed twice, with what there is to know about it while it is typed. */
export function NewPassword({
  labels: [first, second],
  min,
  value,
  fields,
  autoFocus = false,
  onChange,
  children,
}: {
  labels: [first: string, second: string]
  /** The shortest that is taken. */
  min: number
  value: Passwords
  /** What was wrong when the form was last sent. */
  fields: ServiceRefusal['fields']
  autoFocus?: boolean
  onChange: (value: Passwords) => void
  /** More about the first. */
  children?: ReactNode
}) {
  const { password, passwordConfirm } = value
  const length = passwordLength(password)
  const match = matchOf(password, passwordConfirm)
  return (
    <>
      <div className="new-password">
        <RevealPasswordField
          label={first}
          autoComplete="new-password"
          autoFocus={autoFocus}
          value={password}
          onChange={(typed) => onChange({ ...value, password: typed })}
        />
        <p data-met={length >= min || undefined}>
          {length}/{min}+ characters
        </p>
        <div aria-live="polite">
          {children}
          <Problems of={fields?.password} />
        </div>
      </div>
      <div className="new-password">
        <RevealPasswordField
          label={second}
          autoComplete="new-password"
          value={passwordConfirm}
          onChange={(typed) => onChange({ ...value, passwordConfirm: typed })}
        />
        <div aria-live="polite">
          {match && <p data-met={match === 'same' || undefined}>{WORDS[match]}</p>}
          <Problems of={fields?.passwordConfirm} />
        </div>
      </div>
    </>
  )
}

/** Each on a line of its own. */
export function Problems({ of = [] }: { of: string | readonly string[] | undefined }) {
  const problems = typeof of === 'string' ? [of] : of
  return problems.map((problem) => (
    <p key={problem} className="password-problem">
      {problem}
    </p>
  ))
}
