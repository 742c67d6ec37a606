import { MAX_TEXT } from '../../../../engine/terms.ts'
import { FieldEditor } from '../fields/FieldEditor.tsx'
import { TextBox } from '../fields/TextBox.tsx'
import type { PackColumn, PackFile } from '../pack-file.ts'
import { DiceInput } from './DiceInput.tsx'

/** Edits one value of a row by the type of its column. */
export function ColumnEditor({
  column,
  pack,
  value,
  onChange,
}: {
  column: PackColumn
  pack: PackFile
  value: unknown
  onChange: (value: unknown) => void
}) {
  const { key, name = key, type = 'text', long } = column
  if (type === 'dice') return <DiceInput label={name} value={value} onChange={onChange} />
  if (type === 'text' && long) {
    return (
      <TextBox aria-label={name} rows={4} maxLength={MAX_TEXT} value={value} onChange={onChange} />
    )
  }
  return <FieldEditor field={column} pack={pack} value={value} onChange={onChange} />
}
