import { useEffect, useId, useRef, useState } from 'react'
import { MAX_TYPED_PASSWORD } from '../../../../protocol/index.ts'
import { Button } from '../../ui/Button.tsx'
import '../../ui/Field.css'
import './RevealPasswordField.css'

/** A password that can be looked at while it is typed. */
export function RevealPasswordField({
  label = 'Password',
  value,
  autoComplete,
  autoFocus = false,
  onChange,
}: {
  label?: string
  value: string
  autoComplete: 'current-password' | 'new-password'
  autoFocus?: boolean
  onChange: (value: string) => void
}) {
  const id = useId()
  const [shown, setShown] = useState(false)
  const input = useRef<HTMLInputElement>(null)
  // A dialog that opens with the field gives the focus to its first button, and only after that can it be taken.
  useEffect(() => {
    if (autoFocus) input.current?.focus()
  }, [autoFocus])
  return (
    <div className="field">
      <label htmlFor={id}>
        <span>{label}</span>
      </label>
      <div className="reveal">
        <input
          id={id}
          ref={input}
          className="input"
          type={shown ? 'text' : 'password'}
          required
          maxLength={MAX_TYPED_PASSWORD}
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
