import { MAX_TEXT } from '../../../../engine/terms.ts'
import { asText } from '../../ui/use-typed.ts'
import { keysOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import { fieldsOf, setField } from './fields-of.ts'
import { TextBox } from './TextBox.tsx'
import './field-sections.css'

export function NotesSection({ section, pack, character, update }: SectionProps) {
  const hideEmpty = keysOption(section.hideEmpty)
  return fieldsOf(pack, section).map((field) => {
    const text = asText(character.fields[field.key])
    if (hideEmpty.includes(field.key) && text.trim() === '') return null
    const name = field.name ?? field.key
    return (
      <div key={field.key} className="notes">
        <SectionHeading text={name} />
        <TextBox
          aria-label={name}
          rows={5}
          maxLength={MAX_TEXT}
          value={text}
          onChange={(next) => update(setField(field.key, next))}
        />
      </div>
    )
  })
}
