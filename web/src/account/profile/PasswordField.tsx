import { Field } from '../../ui/Field.tsx'

const LONGEST = 1024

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
        maxLength={LONGEST}
        spellCheck={false}
        autoComplete={autoComplete}
        aria-invalid={problem ? true : undefined}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </Field>
  )
}
