import { useId } from 'react'
import { catalogOf } from '../sheet/labels.ts'
import { textOption } from '../sheet/options.ts'
import type { PackEntry } from '../sheet/pack-file.ts'
import { ChoiceCard } from '../ui/ChoiceCard.tsx'
import { DiceIcon } from '../ui/DiceIcon.tsx'
import { catalogFor, choose, type StepProps } from './draft.ts'
import { factText } from './fact-text.ts'
import type { ChoiceRules, Fact } from './steps.ts'
import './ChoiceStep.css'

/** One card for each thing to choose from: its name, a sentence, and the facts to compare it by. */
export function ChoiceStep({ step, pack, draft, change }: StepProps<ChoiceRules>) {
  const group = useId()
  return (
    <div className="choices" role="radiogroup" aria-label={step.title}>
      {catalogOf(pack, catalogFor(pack, step.field)).map((entry) => (
        <ChoiceCard
          key={entry.key}
          group={group}
          name={entry.name ?? entry.key}
          chosen={draft.fields[step.field] === entry.key}
          onChoose={() => change(choose(draft, step, entry))}
        >
          <Choice entry={entry} step={step} />
        </ChoiceCard>
      ))}
    </div>
  )
}

function Choice({ entry, step: { blurb, show } }: { entry: PackEntry; step: ChoiceRules }) {
  const text = blurb && textOption(entry[blurb])
  const facts = show
    .map((fact) => ({ fact, text: factText(fact, entry) }))
    .filter(({ text }) => text)
  return (
    <>
      <b className="name">{entry.name ?? entry.key}</b>
      {text && <p>{text}</p>}
      {facts.length > 0 && (
        <dl>
          {facts.map(({ fact, text }) => (
            <FactLine key={fact.prop} fact={fact} text={text} />
          ))}
        </dl>
      )}
    </>
  )
}

/** In characters; what is longer has a line of its own. */
const SHORT = 24
const DIE = /^d(4|6|8|10|12|20|100)$/

function FactLine({ fact, text }: { fact: Fact; text: string }) {
  const [, sides] = DIE.exec(text) ?? []
  return (
    <div data-long={text.length > SHORT || undefined}>
      <dt>{fact.label}</dt>
      <dd>
        {sides && <DiceIcon sides={Number(sides)} size={20} />}
        {text}
      </dd>
    </div>
  )
}
