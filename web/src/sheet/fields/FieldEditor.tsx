import { MAX_LINE } from '../../../../engine/terms.ts'
import type { ColumnType, FieldType } from '../../../../engine/types.ts'
import { catalogOf } from '../labels.ts'
import type { PackFile } from '../pack-file.ts'
import { NumberInput } from './NumberInput.tsx'
import { TextBox } from './TextBox.tsx'
import { Tick } from './Tick.tsx'

/** A field of the game system, or a column of one of its lists. */
export interface EditedField {
  key: string
  name?: string
  type?: FieldType | ColumnType
  min?: number
  max?: number
  options?: unknown[]
  catalog?: string
}

interface Choice {
  value: unknown
  name: string
}

/** Edits one field by its type. */
export function FieldEditor({
  field,
  value,
  onChange,
  pack,
}: {
  field: EditedField
  value: unknown
  onChange: (value: unknown) => void
  pack: PackFile
}) {
  const label = field.name ?? field.key
  const choices = choicesOf(pack, field)
  if (choices) {
    return <ChoiceInput label={label} choices={choices} value={value} onChange={onChange} />
  }
  if (field.type === 'number') {
    const { min, max } = field
    return <NumberInput aria-label={label} min={min} max={max} value={value} onChange={onChange} />
  }
  if (field.type === 'boolean') {
    return <Tick aria-label={label} checked={value === true} onChange={onChange} />
  }
  return <TextBox aria-label={label} maxLength={MAX_LINE} value={value} onChange={onChange} />
}

function choicesOf(pack: PackFile, { type, options, catalog }: EditedField): Choice[] | null {
  const named = ({ key, name }: { key: string; name?: string }) => ({
    value: key,
    name: name ?? key,
  })
  if (type === 'attribute') return (pack.attributes ?? []).map(named)
  if (type === 'choice') return catalogOf(pack, catalog).map(named)
  if (type === 'select') return (options ?? []).map((value) => ({ value, name: String(value) }))
  return null
}

function ChoiceInput({
  label,
  choices,
  value,
  onChange,
}: {
  label: string
  choices: Choice[]
  value: unknown
  onChange: (value: unknown) => void
}) {
  const chosen = choices.findIndex((choice) => choice.value === value)
  return (
    <select
      className="input"
      aria-label={label}
      value={chosen}
      onChange={({ target }) => onChange(choices[Number(target.value)]?.value)}
    >
      {/* Nothing chosen yet must not look like the first choice, which could then never be picked. */}
      {chosen < 0 && <option value={-1} hidden disabled />}
      {choices.map(({ name }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the place is the option's value
        <option key={place} value={place}>
          {name}
        </option>
      ))}
    </select>
  )
}
