import { isRecord } from '../../../../engine/records.ts'
import { entryOf, fieldOf } from '../labels.ts'
import { asList, textOption } from '../options.ts'
import type { PackEntry } from '../pack-file.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import './field-sections.css'

/** What the entry chosen in a field brings, such as a species' traits. */
export function ChoiceDetail({ section, pack, character }: SectionProps) {
  const field = fieldOf(pack, section.field)
  const entry = field && entryOf(pack, field.catalog, character.fields[field.key])
  return (
    <>
      <SectionHeading text={textOption(section.name) ?? field?.name} />
      {entry ? (
        <div className="choice-detail">
          <h4>{entry.name ?? entry.key}</h4>
          <Properties entry={entry} wanted={asList(section.props)} />
        </div>
      ) : (
        <p className="hint">
          Choose a {(field?.name ?? 'value').toLowerCase()} on the Character tab.
        </p>
      )}
    </>
  )
}

function Properties({ entry, wanted }: { entry: PackEntry; wanted: unknown[] }) {
  return wanted.filter(isRecord).map(({ prop, label, suffix }) => {
    const key = String(prop)
    const value = entry[key]
    if (value === undefined || value === null || value === '') return null
    const text = `${Array.isArray(value) ? value.join(', ') : String(value)}${textOption(suffix) ?? ''}`
    if (!textOption(label)) return <p key={key}>{text}</p>
    return (
      <dl key={key}>
        <dt>{String(label)}</dt>
        <dd>{text}</dd>
      </dl>
    )
  })
}
