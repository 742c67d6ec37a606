import { textOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import { FieldEditor } from './FieldEditor.tsx'
import { fieldsOf, setField } from './fields-of.ts'
import './field-sections.css'

export function FieldGroup({ section, pack, character, update }: SectionProps) {
  return (
    <>
      <SectionHeading text={textOption(section.name)} />
      <div className="field-group">
        {fieldsOf(pack, section).map((field) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the editor is the control
          <label key={field.key} data-inline={field.type === 'boolean' || undefined}>
            <span>{field.name ?? field.key}</span>
            <FieldEditor
              field={field}
              value={character.fields[field.key]}
              onChange={(value) => update(setField(field.key, value))}
              pack={pack}
            />
            {field.description && <small>{field.description}</small>}
          </label>
        ))}
      </div>
    </>
  )
}
