import { Field } from '../../ui/Field.tsx'
import type { SectionProps } from '../types.ts'
import { FieldEditor } from './FieldEditor.tsx'
import { fieldsOf, isName, nameOf, setField, setName } from './fields-of.ts'
import './field-sections.css'

/** Who the character is, in a few words each. */
export function IdentitySection({ section, pack, character, update }: SectionProps) {
  return (
    <div className="identity">
      {fieldsOf(pack, section).map((field) => (
        <Field key={field.key} label={field.name ?? field.key}>
          <FieldEditor
            field={field}
            value={isName(field) ? nameOf(character) : character.fields[field.key]}
            onChange={(value) =>
              update(isName(field) ? setName(String(value)) : setField(field.key, value))
            }
            pack={pack}
          />
        </Field>
      ))}
    </div>
  )
}
