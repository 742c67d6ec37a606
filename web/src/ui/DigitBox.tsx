import type { ComponentProps } from 'react'
import { selectAll } from './select-all.ts'
import './Field.css'

/** A whole number as somebody types it, or nothing yet: only digits get in. */
export function DigitBox({
  onType,
  ...rest
}: Omit<ComponentProps<'input'>, 'onChange'> & { onType: (digits: string) => void }) {
  return (
    <input
      className="input"
      inputMode="numeric"
      autoComplete="off"
      onFocus={selectAll}
      {...rest}
      onChange={({ target }) => onType(target.value.replaceAll(/\D/g, ''))}
    />
  )
}
