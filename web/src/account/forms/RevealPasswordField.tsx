import { useId, useState } from 'react'
import { Button } from '../../ui/Button.tsx'
import '../../ui/Field.css'
import './RevealPasswordField.css'

const LONGEST = 1024

/** A password that can be looked at while it is typed. */
export function RevealPasswordField({
  label = 'Password',
  value,
  autoComplete,
  onChange,
}: {
  label?: string
  value: string
  autoComplete: 'current-password' | 'new-password'
  onChange: (value: string) => void
}) {
  const id = useId()
  const [shown, setShown] = useState(false)
  return (
    <div className="field">
      <label htmlFor={id}>
        <span>{label}</span>
      </label>
      <div className="reveal">
        <input
          id={id}
          className="input"
          type={shown ? 'text' : 'password'}
          required
          maxLength={LONGEST}
          spellCheck={false}
          autoComplete={autoComplete}
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
        <Button look="quiet" aria-pressed={shown} onClick={() => setShown(!shown)}>
          {shown ? 'Hide' : 'Show'}
        </Button>
      </div>
    </div>
  )
}
