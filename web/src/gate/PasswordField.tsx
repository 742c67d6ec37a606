import { useEffect, useRef } from 'react'
import { MAX_PASSWORD } from '../../../protocol/index.ts'
import { CheckBox } from '../ui/CheckBox.tsx'
import { Field } from '../ui/Field.tsx'

export function PasswordField({
  game,
  refused,
  password,
  onPassword,
  remember,
  onRemember,
}: {
  game: string
  /** The last one didn't open the game, or there was none. */
  refused: boolean
  password: string
  onPassword: (password: string) => void
  remember: boolean
  onRemember: (remember: boolean) => void
}) {
  const input = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (!refused) return
    input.current?.focus()
    // The next one is typed over the one that was wrong.
    input.current?.select()
  }, [refused])
  return (
    <div className="gate-password">
      <Field label={`Password for ${game}`}>
        <input
          ref={input}
          className="input"
          type="password"
          maxLength={MAX_PASSWORD}
          placeholder="ask the GM for it"
          autoComplete="off"
          aria-invalid={refused || undefined}
          value={password}
          onChange={(event) => onPassword(event.target.value)}
        />
      </Field>
      <CheckBox
        label="Remember this password on this device."
        note="Anyone using this browser will be able to see it."
        checked={remember}
        onChange={onRemember}
      />
    </div>
  )
}
