import { memo } from 'react'
import { EditorSection, NumberBox } from './boxes.tsx'
import { AddButton, EntryLine, markOf } from './EntryLine.tsx'
import { setEntry } from './entries.ts'
import { type EntryRow, type FormKit, rowsOf } from './kit.ts'

const NUMBERS = [
  ['min', 'Lowest'],
  ['max', 'Highest'],
  ['default', 'Starts at'],
] as const

export function AbilitiesSection({ kit }: { kit: FormKit }) {
  const rows = rowsOf(kit, 'attributes')
  const { min = 1, max = 20, default: start = 10 } = rows[0]?.entry ?? {}
  return (
    <EditorSection
      title="Abilities"
      explanation="The handful of numbers every character has — how strong, quick, clever. Everything else is worked out from these."
    >
      {rows.length > 0 && (
        <div className="editor-entry editor-captions" data-list="attributes" aria-hidden="true">
          <span>Name</span>
          {NUMBERS.map(([member, label]) => (
            <span key={member}>{label}</span>
          ))}
        </div>
      )}
      {rows.map((row) => (
        <AbilityRow key={row.at} {...row} />
      ))}
      <AddButton
        kit={kit}
        list="attributes"
        label="Ability"
        starts={{ min, max, default: start }}
      />
    </EditorSection>
  )
}

const AbilityRow = memo(function AbilityRow(row: EntryRow) {
  const { list, at, entry, change } = row
  return (
    <EntryLine row={row}>
      {NUMBERS.map(([member, label]) => (
        <NumberBox
          key={member}
          label={label}
          value={entry[member]}
          onChange={(value) => change(setEntry(list, at, { [member]: value }))}
          {...markOf(row, member)}
        />
      ))}
    </EntryLine>
  )
})
