import { TAG_LENGTHS, TAG_RANGES } from '../../../../engine/terms.ts'
import type { SheetTag, StoredTag } from '../../../../engine/types.ts'
import { Button } from '../../ui/Button.tsx'
import { Field } from '../../ui/Field.tsx'
import { NumberInput } from '../fields/NumberInput.tsx'
import { TextBox } from '../fields/TextBox.tsx'
import { DiceInput } from '../list/DiceInput.tsx'
import { keysOption } from '../options.ts'

/** A list's tags either add to named values or to the rolls of their row, never both. */
export function TagEditor({
  tag,
  targets,
  onChange,
  onRemove,
  onDone,
}: {
  tag: SheetTag
  targets: readonly string[] | undefined
  onChange: (changes: Partial<StoredTag>) => void
  onRemove: () => void
  onDone: () => void
}) {
  const bonusTargets = keysOption(targets)
  return (
    <div className="tag-editor">
      <Field label="Name">
        <TextBox
          maxLength={TAG_LENGTHS.name}
          value={tag.name}
          onChange={(name) => {
            // The name is all that a custom tag is known by: without one it would be gone.
            if (name !== '' || tag.ref !== null) onChange({ name })
          }}
        />
      </Field>
      <Field label="Note (range, etc.)">
        <TextBox
          maxLength={TAG_LENGTHS.note}
          value={tag.note}
          onChange={(note) => onChange({ note })}
        />
      </Field>
      {bonusTargets.length > 0 ? (
        <BonusFields tag={tag} targets={bonusTargets} onChange={onChange} />
      ) : (
        <RollFields tag={tag} onChange={onChange} />
      )}
      <Field label="Description">
        <TextBox
          rows={3}
          maxLength={TAG_LENGTHS.description}
          value={tag.description}
          onChange={(description) => onChange({ description })}
        />
      </Field>
      <div className="tag-editor-end">
        <Button look="remove" size="small" onClick={onRemove}>
          Remove tag
        </Button>
        <Button size="small" onClick={onDone}>
          Done
        </Button>
      </div>
    </div>
  )
}

interface Editing {
  tag: SheetTag
  onChange: (changes: Partial<StoredTag>) => void
}

function BonusFields({ tag, targets, onChange }: Editing & { targets: readonly string[] }) {
  return (
    <>
      <Field label="Bonus to">
        <select
          className="input"
          value={tag.bonusTarget}
          onChange={({ target }) => onChange({ bonusTarget: target.value })}
        >
          <option value="">(none)</option>
          {targets.map((target) => (
            <option key={target}>{target}</option>
          ))}
        </select>
      </Field>
      <Field label="Bonus amount">
        <NumberInput
          min={-TAG_RANGES.bonusAmount}
          max={TAG_RANGES.bonusAmount}
          value={tag.bonusAmount}
          onChange={(bonusAmount) => onChange({ bonusAmount })}
        />
      </Field>
    </>
  )
}

function RollFields({ tag, onChange }: Editing) {
  return (
    <>
      <Field label="Extra damage dice">
        <DiceInput
          label="Extra damage dice"
          placeholder="e.g. 2d6"
          value={tag.dice}
          onChange={(dice) => onChange({ dice })}
        />
      </Field>
      <Field label="Dice damage type (blank = the weapon’s)">
        <TextBox
          maxLength={TAG_LENGTHS.damageType}
          value={tag.damageType}
          onChange={(damageType) => onChange({ damageType })}
        />
      </Field>
      <Field label="Dice only when… (blank = always)">
        <TextBox
          maxLength={TAG_LENGTHS.diceWhen}
          placeholder="e.g. vs Undead"
          value={tag.diceWhen}
          onChange={(diceWhen) => onChange({ diceWhen })}
        />
      </Field>
      <Field label="To hit">
        <NumberInput
          aria-label="Attack bonus"
          min={-TAG_RANGES.attack}
          max={TAG_RANGES.attack}
          value={tag.attack}
          onChange={(attack) => onChange({ attack })}
        />
      </Field>
      <Field label="Damage">
        <NumberInput
          aria-label="Damage bonus"
          min={-TAG_RANGES.damage}
          max={TAG_RANGES.damage}
          value={tag.damage}
          onChange={(damage) => onChange({ damage })}
        />
      </Field>
    </>
  )
}
