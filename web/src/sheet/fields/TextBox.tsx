import type { ComponentProps } from 'react'
import { asText, useTyped } from '../../ui/use-typed.ts'

type Shared = 'className' | 'aria-label' | 'maxLength' | 'placeholder' | 'autoFocus'

/** One line of text, or as many as `rows` says and the text needs. */
export function TextBox({
  value,
  onChange,
  rows,
  className = 'input',
  ...rest
}: Pick<ComponentProps<'input'>, Shared> & {
  value: unknown
  onChange: (text: string) => void
  rows?: number
}) {
  const { text, type, leave } = useTyped(asText(value))
  const box = {
    ...rest,
    className,
    value: text,
    onBlur: leave,
    onChange: ({ target }: { target: { value: string } }) => {
      type(target.value)
      onChange(target.value)
    },
  }
  return rows === undefined ? (
    <input autoComplete="off" {...box} />
  ) : (
    <textarea rows={rows} {...box} />
  )
}
