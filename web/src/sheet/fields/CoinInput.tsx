import { applyEntry } from '../../../../protocol/purse.ts'
import { selectAll } from '../../ui/select-all.ts'
import { signKeys } from '../../ui/sign-keys.ts'
import { useTyped } from '../../ui/use-typed.ts'

/** How many of one coin: a plain number sets the count, "+5" and "-20" change it. */
export function CoinInput({
  short,
  name = short,
  value,
  onChange,
}: {
  short: string
  name?: string | undefined
  value: number
  onChange: (count: number) => void
}) {
  const { text, typed, type, leave } = useTyped(String(value))
  const commit = () => {
    leave()
    const count = typed === null ? value : applyEntry(typed, value)
    if (count !== value) onChange(count)
  }
  return (
    <label className="coin" title={name}>
      <span>{short}</span>
      <input
        className="input"
        aria-label={name}
        inputMode={signKeys()}
        autoComplete="off"
        value={text}
        onChange={({ target }) => type(target.value)}
        onFocus={selectAll}
        onBlur={commit}
        onKeyDown={({ key, currentTarget }) => {
          if (key === 'Enter') currentTarget.blur()
          if (key === 'Escape') leave()
        }}
      />
    </label>
  )
}
