import type { SectionProps } from '../types.ts'
import { FieldEditor } from './FieldEditor.tsx'
import { fieldsOf, setField } from './fieldsOf.ts'
import './fieldSections.css'

/** Who the character is, in a few words each. */
export function IdentitySection({ section, pack, character, update }: SectionProps) {
  return (
    <div className="identity">
      {fieldsOf(pack, section).map((field) => (
        // biome-ignore lint/a11y/noLabelWithoutControl: the editor is the control
        <label key={field.key} className="field">
          <span>{field.name ?? field.key}</span>
          <FieldEditor
            field={field}
            value={character.fields[field.key]}
            onChange={(value) => update(setField(field.key, value))}
            pack={pack}
          />
        </label>
      ))}
    </div>
  )
}
