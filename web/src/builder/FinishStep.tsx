import { MAX_CHARACTER_NAME } from '../../../engine/terms.ts'
import { FieldEditor } from '../sheet/fields/FieldEditor.tsx'
import { TextBox } from '../sheet/fields/TextBox.tsx'
import { fieldOf } from '../sheet/labels.ts'
import { Field } from '../ui/Field.tsx'
import { chosenEntry, type StepProps } from './draft.ts'
import { finalScores } from './scores.ts'
import type { BuilderStep, FinishRules } from './steps.ts'
import './FinishStep.css'

/** The name, what else a game system wants to know, and a last look at the whole. */
export function FinishStep({
  step,
  steps,
  pack,
  draft,
  change,
}: StepProps<FinishRules> & { steps: BuilderStep[] }) {
  const chosen = steps.flatMap((each) => {
    const entry = each.type === 'choice' && chosenEntry(pack, draft, each.field)
    return entry ? [entry.name ?? entry.key] : []
  })
  const scores = Object.entries(finalScores(draft, steps, pack.attributes ?? []))
  return (
    <div className="finish-step">
      <Field label="Character name">
        <TextBox
          autoFocus
          maxLength={MAX_CHARACTER_NAME}
          placeholder="Aria Stormwind"
          value={draft.name}
          onChange={(name) => change({ name })}
        />
      </Field>
      {step.fields.map((key) => {
        const field = fieldOf(pack, key)
        return (
          field && (
            <Field key={key} label={field.name ?? key}>
              <FieldEditor
                field={field}
                pack={pack}
                value={draft.fields[key]}
                onChange={(value) => change({ fields: { ...draft.fields, [key]: value } })}
              />
            </Field>
          )
        )
      })}
      <p className="finish-summary">
        <b className="name">{chosen.join(' · ')}</b>
        {scores.map(([key, score]) => `${key.toUpperCase()} ${score}`).join(' · ')}
      </p>
      <p className="hint">
        Weapons, spells and equipment are added on the sheet afterwards. You can change anything
        later.
      </p>
    </div>
  )
}
