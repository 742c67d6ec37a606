// What was chosen before raises some of the scores, and the player says which.
import { asList } from '../sheet/options.ts'
import { Segments } from '../ui/Segments.tsx'
import type { Attribute, Lookup, StepProps } from './draft.ts'
import { bonusComplete, placeBonus } from './scores.ts'
import type { AbilityRules } from './steps.ts'
import './bonus.css'

type BonusProps = StepProps<AbilityRules> & { lookup: Lookup }

const descending = (values: Iterable<number>) => [...values].sort((a, b) => b - a)
const signed = (value: number) => `+${value}`

/** The bonuses that an attribute can have; none where it can't have any. */
export function BonusButtons({
  attribute: { key, name = key },
  step: { bonus },
  draft: { bonusPattern, bonusPick },
  lookup,
  change,
}: BonusProps & { attribute: Attribute }) {
  if (!bonus || !asList(lookup(bonus.from)).includes(key)) return null
  const pattern = bonus.patterns[bonusPattern] ?? []
  return (
    <span className="bonus-buttons">
      {descending(new Set(pattern)).map((value) => {
        const isOn = bonusPick[key] === value
        const copies = pattern.filter((each) => each === value).length
        const holders = Object.keys(bonusPick).filter(
          (other) => other !== key && bonusPick[other] === value,
        )
        const isSpent = !isOn && holders.length >= copies
        return (
          <button
            key={value}
            type="button"
            aria-pressed={isOn}
            data-spent={isSpent || undefined}
            title={
              isOn
                ? `Remove ${signed(value)} from ${name}`
                : isSpent
                  ? `Move ${signed(value)} here`
                  : `Put ${signed(value)} on ${name}`
            }
            onClick={() => change({ bonusPick: placeBonus(bonusPick, key, value, pattern) })}
          >
            {signed(value)}
          </button>
        )
      })}
    </span>
  )
}

/** Which bonuses there are, and what is left to do with them. */
export function BonusPatterns({ step, draft, lookup, change }: BonusProps) {
  const { bonus } = step
  if (!bonus || asList(lookup(bonus.from)).length === 0) return null
  const pattern = bonus.patterns[draft.bonusPattern] ?? []
  return (
    <div className="bonus-patterns">
      {bonus.text && <p>{bonus.text}</p>}
      <Segments
        label="Bonus pattern"
        options={bonus.patterns.map((values, place) => ({
          key: String(place),
          name: values.map(signed).join(' / '),
        }))}
        chosen={String(draft.bonusPattern)}
        // Alone, it looks like the button that places the bonus.
        disabled={bonus.patterns.length < 2}
        onChoose={(place) => change({ bonusPattern: Number(place), bonusPick: {} })}
      />
      {!bonusComplete(step, draft, lookup) && (
        <p className="hint">
          Use the +buttons next to the highlighted abilities to place{' '}
          {pattern.map(signed).join(' and ')}.
        </p>
      )}
    </div>
  )
}
