import { isRecord } from '../../../../engine/records.ts'
import { asList, textOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import { CoinInput } from './CoinInput.tsx'
import { setField } from './fields-of.ts'
import './field-sections.css'

export function CurrencySection({ section, pack, character, update }: SectionProps) {
  const coins = asList(pack.currency?.denominations).filter(isRecord)
  if (coins.length === 0) return null
  return (
    <>
      <SectionHeading
        text={textOption(section.name) ?? textOption(pack.currency?.name) ?? 'Coins'}
      />
      <div className="coins">
        {coins.map(({ field, short, name }) => {
          const key = String(field)
          return (
            <CoinInput
              key={key}
              short={textOption(short) ?? key}
              name={textOption(name)}
              value={Number(character.fields[key]) || 0}
              onChange={(count) => update(setField(key, count))}
            />
          )
        })}
      </div>
      <p className="hint">
        Type a plain number to set it, or <code>-20</code> / <code>+5</code> to spend or gain that
        much.
      </p>
    </>
  )
}
