// The four ways to a score: what each asks for, and how an attribute gets its own.
import { Dice } from '../log/Dice.tsx'
import { Button } from '../ui/Button.tsx'
import { DigitBox } from '../ui/DigitBox.tsx'
import { PlusMinus } from '../ui/PlusMinus.tsx'
import type { Attribute, BuilderDraft, StepProps } from './draft.ts'
import { pointsSpent, rolledPlaces, standardValues } from './scores.ts'
import type { AbilityRules, PointBuy } from './steps.ts'
import '../ui/Field.css'
import './ScoreMethods.css'

export interface RollingProps {
  /** Why it didn't work. */
  problem: string
  isRolling: boolean
  onRoll: (() => void) | undefined
}

type IntroProps = { step: AbilityRules; draft: BuilderDraft } & RollingProps

export function MethodIntro(props: IntroProps) {
  const { step, draft } = props
  if (draft.method === 'manual') return <p>Type each score in yourself.</p>
  if (draft.method === 'standard') {
    return step.standardArray ? (
      <p>Give each of these to one ability: {step.standardArray.join(', ')}.</p>
    ) : null
  }
  if (draft.method === 'rolled') return step.roll && <Rolls {...props} />
  return step.pointBuy && <Budget pointBuy={step.pointBuy} draft={draft} />
}

function Budget({ pointBuy, draft }: { pointBuy: PointBuy; draft: BuilderDraft }) {
  const { budget, min, max } = pointBuy
  const spent = pointsSpent(pointBuy, draft.pointBuy, 0)
  return (
    <p className="budget" data-over={spent > budget || undefined}>
      Points spent: {spent} of {budget}. Scores go from {min} to {max}.
    </p>
  )
}

function Rolls({ step: { roll }, draft, problem, isRolling, onRoll }: IntroProps) {
  const { rolled, rolledAssign } = draft
  const given = new Set(Object.values(rolledAssign))
  return (
    <div className="rolls">
      {rolled ? (
        <>
          <ol>
            {rolled.map(({ total, dice }, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a roll never changes
              <li key={place} data-used={given.has(place) || undefined}>
                <b className="name">{total}</b>
                <Dice groups={dice} />
              </li>
            ))}
          </ol>
          <p>
            The crossed-out die is the lowest, dropped. Now give each total to an ability.{' '}
            <Button asks look="link" off={isRolling} onClick={onRoll}>
              Roll again
            </Button>
          </p>
        </>
      ) : (
        <>
          <p>
            {roll?.explain ?? `Rolls ${roll?.formula}, ${roll?.count} times.`} Everyone at the table
            sees the results in the chat.
          </p>
          <Button asks off={isRolling} onClick={onRoll}>
            {isRolling ? 'Rolling…' : 'Roll'}
          </Button>
        </>
      )}
      {problem && <p role="alert">{problem}</p>}
    </div>
  )
}

/** What an attribute's score is set with. */
export function ScoreControl({
  attribute: { key, name = key },
  step: { standardArray, pointBuy },
  draft,
  change,
}: StepProps<AbilityRules> & { attribute: Attribute }) {
  const { method, standard, rolled, rolledAssign, manual } = draft
  if (method === 'manual') {
    return (
      <DigitBox
        aria-label={name}
        value={String(manual[key] ?? '')}
        onType={(digits) => change({ manual: { ...manual, [key]: digits } })}
      />
    )
  }
  if (method === 'pointBuy') {
    const score = draft.pointBuy[key] ?? 0
    const { min, max }: Pick<PointBuy, 'min' | 'max'> = pointBuy ?? { min: score, max: score }
    const set = (next: number) => change({ pointBuy: { ...draft.pointBuy, [key]: next } })
    return (
      <PlusMinus
        less={{ label: `Lower ${name}`, disabled: score <= min, onPress: () => set(score - 1) }}
        more={{ label: `Raise ${name}`, disabled: score >= max, onPress: () => set(score + 1) }}
      >
        <output>{score}</output>
      </PlusMinus>
    )
  }
  if (method === 'rolled') {
    if (!rolled) return <span className="hint">Roll first</span>
    return (
      <ScoreList
        label={name}
        value={rolledAssign[key]}
        options={rolledPlaces(rolled, rolledAssign, key).map((place) => ({
          value: place,
          text: rolled[place]?.total,
        }))}
        onChoose={(place) => change({ rolledAssign: given(rolledAssign, key, place) })}
      />
    )
  }
  return (
    <ScoreList
      label={name}
      value={standard[key]}
      options={standardValues(standardArray ?? [], standard, key).map((value) => ({
        value,
        text: value,
      }))}
      onChoose={(value) => change({ standard: given(standard, key, value) })}
    />
  )
}

function given(
  scores: Record<string, number>,
  attribute: string,
  value: number | undefined,
): Record<string, number> {
  const { [attribute]: _, ...others } = scores
  return value === undefined ? others : { ...others, [attribute]: value }
}

function ScoreList({
  label,
  value,
  options,
  onChoose,
}: {
  label: string
  value: number | undefined
  options: { value: number; text: number | undefined }[]
  onChoose: (value: number | undefined) => void
}) {
  return (
    <select
      className="input"
      aria-label={label}
      data-due={value === undefined || undefined}
      value={value ?? ''}
      onChange={({ target }) => onChoose(target.value === '' ? undefined : Number(target.value))}
    >
      <option value="">—</option>
      {options.map((option, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same score may be there twice
        <option key={place} value={option.value}>
          {option.text}
        </option>
      ))}
    </select>
  )
}
