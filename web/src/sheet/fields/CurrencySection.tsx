import { textOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import { CoinInput } from './CoinInput.tsx'
import { setField } from './fieldsOf.ts'
import './fieldSections.css'

export function CurrencySection({ section, pack, character, update }: SectionProps) {
  const { name, denominations = [] } = pack.currency ?? {}
  if (denominations.length === 0) return null
  return (
    <>
      <SectionHeading text={textOption(section.name) ?? name ?? 'Coins'} />
      <div className="coins">
        {denominations.map((coin) => (
          <CoinInput
            key={coin.field}
            coin={coin}
            value={Number(character.fields[coin.field]) || 0}
            onChange={(count) => update(setField(coin.field, count))}
          />
        ))}
      </div>
      <p className="sheet-hint">
        Type a plain number to set it, or <code>-20</code> / <code>+5</code> to spend or gain that
        much.
      </p>
    </>
  )
}
