import { MAX_TYPED_PASSWORD } from '../../../../protocol/index.ts'
import { Field } from '../../ui/Field.tsx'

/** A field of a form that a password guards, with what was wrong with it the last time. */
export function PasswordField({
  label,
  type = 'password',
  value,
  autoComplete,
  problem,
  onChange,
}: {
  label: string
  type?: 'password' | 'email'
  value: string
  autoComplete: 'current-password' | 'new-password' | 'email'
  problem: string | undefined
  onChange: (value: string) => void
}) {
  return (
    <Field label={label} problem={problem}>
      <input
        className="input"
        type={type}
        required
        maxLength={MAX_TYPED_PASSWORD}
        spellCheck={false}
        autoComplete={autoComplete}
        aria-invalid={problem ? true : undefined}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </Field>
  )
}
