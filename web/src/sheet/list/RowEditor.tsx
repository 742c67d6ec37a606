import { useEffect, useRef } from 'react'
import type { SheetRow } from '../../../../engine/types.ts'
import { longTexts } from '../../../../protocol/index.ts'
import { Button } from '../../ui/Button.tsx'
import { Field } from '../../ui/Field.tsx'
import { LongTexts } from '../catalog/LongTexts.tsx'
import type { PackFile, PackListFile } from '../pack-file.ts'
import { ColumnEditor } from './ColumnEditor.tsx'
import './RowEditor.css'

/** An open row: what the rules say of it, and every value to change. */
export function RowEditor({
  pack,
  list,
  values,
  onChange,
  onRemove,
}: {
  pack: PackFile
  list: PackListFile
  values: SheetRow['values']
  onChange: (column: string, value: unknown) => void
  onRemove: () => void
}) {
  const { key, name = key, detail, columns } = list
  const editor = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // That of a new row opens wherever the list puts it, often out of sight.
    editor.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  return (
    <div ref={editor} className="row-editor">
      {detail && <LongTexts texts={longTexts(list, values)} />}
      <details
        open={!detail}
        onToggle={({ currentTarget }) => {
          if (currentTarget.open) currentTarget.scrollIntoView({ block: 'nearest' })
        }}
      >
        <summary>Edit this {name.toLowerCase().replace(/s$/, '')}</summary>
        <div className="row-editor-fields">
          {columns.map((column) => (
            <div key={column.key} data-type={column.type} data-long={column.long}>
              <Field label={column.name ?? column.key}>
                <ColumnEditor
                  column={column}
                  pack={pack}
                  value={values[column.key]}
                  onChange={(value) => onChange(column.key, value)}
                />
              </Field>
            </div>
          ))}
        </div>
        <Button look="remove" size="small" onClick={onRemove}>
          Remove
        </Button>
      </details>
    </div>
  )
}
