import { DICE_EXPRESSION } from '../../../../engine/terms.ts'
import { asText, useTyped } from '../../ui/use-typed.ts'

/** Dice to type, such as "1d8+2". What can't be rolled is marked and stays to be mended, but isn't passed on. */
export function DiceInput({
  value,
  onChange,
  label,
  placeholder = 'e.g. 1d8',
}: {
  value: unknown
  onChange: (dice: string) => void
  label: string
  placeholder?: string
}) {
  const { text, type, leave } = useTyped(asText(value))
  const canBeRolled = isDice(text.trim())
  return (
    <input
      className="input"
      aria-label={label}
      aria-invalid={!canBeRolled}
      autoComplete="off"
      placeholder={placeholder}
      value={text}
      onBlur={() => canBeRolled && leave()}
      onChange={({ target }) => {
        const dice = target.value.trim()
        type(target.value)
        if (isDice(dice)) onChange(dice)
      }}
    />
  )
}

const isDice = (text: string) => text === '' || DICE_EXPRESSION.test(text)
