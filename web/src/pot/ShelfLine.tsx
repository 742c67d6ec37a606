import type { StockLine } from '../../../protocol/index.ts'
import { Button } from '../ui/Button.tsx'
import { DigitBox } from '../ui/DigitBox.tsx'
import { useTyped } from '../ui/use-typed.ts'
import { bookAmount, nameOf, priceText, type Wares } from './shelf.ts'

/** One thing that the shop sells, as often as it is there. */
export function ShelfLine({
  line,
  wares,
  onBuy,
  onChange,
  onRemove,
}: {
  line: StockLine
  wares: Wares
  /** Only while the shop is open. */
  onBuy: (() => void) | undefined
  /** Only for who keeps the shop. */
  onChange: ((change: Partial<StockLine>) => void) | undefined
  onRemove: () => void
}) {
  const { ref, price, left } = line
  const entry = wares.entries.get(ref)
  const name = entry ? nameOf(entry) : ref
  const smallest = wares.coins.find(({ worth }) => worth === 1)
  return (
    <li className="shelf-line">
      <b>{name}</b>
      <div className="shelf-facts">
        <small>
          {priceText(wares, line)}
          {left !== null && ` · ${left} left`}
        </small>
        {onChange && (
          <span className="shelf-numbers">
            <NumberBox
              label="Price"
              of={name}
              unit={smallest?.short}
              usual={String(bookAmount(wares, ref) ?? '')}
              value={price}
              onChange={(changed) => onChange({ price: changed })}
            />
            <NumberBox
              label="Left"
              of={name}
              usual="∞"
              value={left}
              onChange={(changed) => onChange({ left: changed })}
            />
          </span>
        )}
      </div>
      <span className="shelf-buttons">
        {onBuy && (
          <Button asks size="small" disabled={left === 0} onClick={onBuy}>
            Buy
          </Button>
        )}
        {onChange && (
          <Button
            asks
            look="quiet"
            size="icon"
            aria-label={`Take ${name} off the shelf`}
            onClick={onRemove}
          >
            ✕
          </Button>
        )}
      </span>
    </li>
  )
}

/** A number that may be missing. It counts once the box is left, or 12 would be 1 first. */
function NumberBox({
  label,
  of,
  unit,
  usual,
  value,
  onChange,
}: {
  label: string
  of: string
  unit?: string | undefined
  /** What holds without a number. */
  usual: string
  value: number | null
  onChange: (value: number | null) => void
}) {
  const { text, typed, type, leave } = useTyped(value === null ? '' : String(value))
  return (
    <label>
      {label}
      <DigitBox
        aria-label={unit ? `${label} of ${of} in ${unit}` : `${label} of ${of}`}
        placeholder={usual}
        value={text}
        onType={type}
        onBlur={() => {
          leave()
          const read = text === '' ? null : Number(text)
          if (typed !== null && read !== value) onChange(read)
        }}
        onKeyDown={({ key, currentTarget }) => {
          if (key === 'Enter') currentTarget.blur()
          if (key === 'Escape') leave()
        }}
      />
      {unit}
    </label>
  )
}
