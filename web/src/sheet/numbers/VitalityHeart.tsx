import { type CSSProperties, useId } from 'react'
import type { SheetResource } from '../../../../engine/types.ts'
import type { HealthStep } from '../../../../protocol/index.ts'
import { HealthWord } from '../../ui/HealthWord.tsx'
import { PlusMinus } from '../../ui/PlusMinus.tsx'
import { NumberInput } from '../fields/NumberInput.tsx'
import { vitalityOf } from './vitality.ts'
import './VitalityHeart.css'

const HEART = 'M50 86C-14 42 8 2 32 4c10 1 16 8 18 14C52 12 58 5 68 4c24-2 46 38-18 82z'

/** Hit points as a heart. The player counts the damage taken, since that is what the table calls out. */
export function VitalityHeart({
  pool,
  current,
  set,
  scale,
}: {
  pool: SheetResource
  current: number
  set: (value: number) => void
  scale: HealthStep[] | null | undefined
}) {
  const max = Math.max(0, pool.max)
  const { wounded, fraction, down, word, color } = vitalityOf(current, max, scale)
  const level = useId()
  const style: CSSProperties & Record<'--health', string> = { '--health': color }
  return (
    <div className="vitality" data-down={down || undefined} style={style}>
      <div className="vitality-heart">
        <svg viewBox="0 0 100 90" role="img" aria-label={`${pool.name}: ${current} of ${max}`}>
          <linearGradient id={level} x1="0" x2="0" y1="1" y2="0">
            <stop offset={fraction} stopColor="var(--health)" stopOpacity="0.3" />
            <stop offset={fraction} stopColor="var(--health)" stopOpacity="0" />
          </linearGradient>
          <path d={HEART} fill={`url(#${level})`} />
        </svg>
        <b aria-hidden="true">{current}</b>
        <small aria-hidden="true">of {max}</small>
      </div>
      <div>
        <b className="pool-name">{pool.name}</b>
        {word && (
          <p>
            <HealthWord word={word} color={color} />
          </p>
        )}
        <div className="vitality-wounds">
          <span>Wounded</span>
          <PlusMinus
            less={{
              label: 'Heal one',
              title: 'Heal one',
              disabled: wounded === 0,
              onPress: () => set(current + 1),
            }}
            more={{
              label: 'Take one',
              title: 'Take one',
              disabled: wounded >= max,
              onPress: () => set(current - 1),
            }}
          >
            <NumberInput
              aria-label={`Damage taken, out of ${max}`}
              min={0}
              max={max}
              value={wounded}
              onChange={(taken) => set(max - taken)}
            />
          </PlusMinus>
        </div>
      </div>
    </div>
  )
}
