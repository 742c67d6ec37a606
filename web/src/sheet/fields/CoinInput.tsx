import { applyEntry } from '../../../../protocol/purse.ts'
import { useTyped } from './useTyped.ts'

/** How many of one coin: a plain number sets the count, "+5" and "-20" change it. */
export function CoinInput({
  coin,
  value,
  onChange,
}: {
  coin: { short?: string; name?: string }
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
    <label className="coin" title={coin.name}>
      <span>{coin.short}</span>
      <input
        className="input"
        aria-label={coin.name ?? coin.short}
        inputMode="numeric"
        autoComplete="off"
        value={text}
        onChange={({ target }) => type(target.value)}
        onBlur={commit}
        onKeyDown={({ key, currentTarget }) => {
          if (key === 'Enter') currentTarget.blur()
          if (key === 'Escape') leave()
        }}
      />
    </label>
  )
}
