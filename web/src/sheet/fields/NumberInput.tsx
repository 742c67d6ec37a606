import type { ComponentProps } from 'react'
import { selectAll } from '../../ui/select-all.ts'
import { signKeys } from '../../ui/sign-keys.ts'
import { asText, useTyped } from '../../ui/use-typed.ts'
import { digitsOf, type Range, wholeNumber } from './whole-number.ts'

export type NumberInputProps = Range &
  Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'min' | 'max' | 'type'> & {
    value: unknown
    onChange: (value: number) => void
  }

/** A whole number to type. A half-typed one is never passed on. */
export function NumberInput({ value, onChange, min, max, className, ...rest }: NumberInputProps) {
  const { text, type, leave } = useTyped(asText(value))
  return (
    <input
      {...rest}
      className={className ?? 'input'}
      inputMode={min !== undefined && min < 0 ? signKeys() : 'numeric'}
      autoComplete="off"
      value={text}
      onFocus={selectAll}
      onBlur={leave}
      onKeyDown={({ key, currentTarget }) => {
        // In a form it sends that, and so it needs the focus.
        if (key === 'Enter' && !currentTarget.form) currentTarget.blur()
      }}
      onChange={({ target }) => {
        const typed = digitsOf(target.value)
        type(typed)
        const read = wholeNumber(typed, { min, max })
        if (read !== null) onChange(read)
      }}
    />
  )
}
