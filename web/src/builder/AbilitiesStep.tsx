import { useMemo } from 'react'
import { Segments } from '../ui/Segments.tsx'
import { BonusButtons, BonusPatterns } from './bonus.tsx'
import { lookupIn, remindersOf, type StepProps } from './draft.ts'
import { MethodIntro, type RollingProps, ScoreControl } from './ScoreMethods.tsx'
import { finalScores, type ScoreMethod, unscored } from './scores.ts'
import type { AbilityRules, BuilderStep } from './steps.ts'
import './AbilitiesStep.css'

/** Gives every attribute its score, and says what it comes to. */
export function AbilitiesStep({
  steps,
  problem,
  isRolling,
  onRoll,
  ...props
}: StepProps<AbilityRules> & RollingProps & { steps: BuilderStep[] }) {
  const { step, pack, draft, change } = props
  const attributes = pack.attributes ?? []
  const waiting = unscored(draft, step, attributes)
  const total = finalScores(draft, steps, attributes)
  const lookup = lookupIn(pack, draft)
  const reminders = useMemo(() => remindersOf(pack, steps, draft), [pack, steps, draft])
  return (
    <div className="abilities">
      {reminders.length > 0 && (
        <ul className="hint">
          {reminders.map(({ name, says }) => (
            <li key={name}>
              <b>{name}</b> {says}
            </li>
          ))}
        </ul>
      )}
      <Segments
        wide
        label="How to set scores"
        options={methodsOf(step, onRoll !== undefined)}
        chosen={draft.method}
        onChoose={(method) => change({ method })}
      />
      <MethodIntro
        step={step}
        draft={draft}
        problem={problem}
        isRolling={isRolling}
        onRoll={onRoll}
      />
      <ul className="ability-rows">
        {attributes.map((attribute) => {
          const { key, name = key, description } = attribute
          const hasScore = !waiting.includes(attribute)
          return (
            <li key={key}>
              <span>
                <b>{name}</b>
                {description && <small>{description}</small>}
              </span>
              <ScoreControl attribute={attribute} {...props} />
              <BonusButtons attribute={attribute} lookup={lookup} {...props} />
              <output aria-label={`${name} total`}>{hasScore ? total[key] : '—'}</output>
            </li>
          )
        })}
      </ul>
      <BonusPatterns lookup={lookup} {...props} />
    </div>
  )
}

function methodsOf({ standardArray, pointBuy, roll }: AbilityRules, canRoll: boolean) {
  const methods: { key: ScoreMethod; name: string }[] = []
  if (standardArray) methods.push({ key: 'standard', name: 'Standard array' })
  if (pointBuy) methods.push({ key: 'pointBuy', name: 'Point buy' })
  if (roll && canRoll) methods.push({ key: 'rolled', name: roll.tab })
  return [...methods, { key: 'manual' as const, name: 'Manual entry' }]
}
