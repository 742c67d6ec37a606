import { memo } from 'react'
import { isRecord } from '../../../../engine/records.ts'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { asText } from '../../ui/use-typed.ts'
import { EditorSection, FormulaBox } from './boxes.tsx'
import { AddButton, EntryLine, markOf, nameOf } from './EntryLine.tsx'
import { setEntry } from './entries.ts'
import { type EntryRow, type FormKit, rowsOf } from './kit.ts'
import { noteOnRoll } from './sheet-places.ts'

export function RollsSection({ kit }: { kit: FormKit }) {
  const { dice } = kit.draft
  const poolDie = isRecord(dice) ? asText(dice.poolDie) : ''
  return (
    <EditorSection
      title="Rolls"
      explanation="The buttons on the sheet. Write what gets thrown: 1d20 + {attributeMod} is a d20 plus the skill's bonus; {attributeMod}d6 is that many six-sided dice."
    >
      {rowsOf(kit, 'rollTemplates').map((row) => (
        <RollRow key={row.at} {...row} note={noteOnRoll(kit.draft, row.entry)} />
      ))}
      <AddButton
        kit={kit}
        list="rollTemplates"
        label="Roll"
        starts={{
          formula: poolDie ? `{attributeMod}${poolDie}` : '1d20 + {attributeMod}',
          appliesTo: 'skills',
        }}
      />
    </EditorSection>
  )
}

const RollRow = memo(function RollRow({ note, ...row }: EntryRow & { note: string }) {
  const { list, at, entry, change } = row
  return (
    <EntryLine row={row} note={note}>
      <FormulaBox
        label={`What ${nameOf(entry)} throws`}
        placeholder="e.g. 1d20 + {attributeMod}"
        value={entry.formula}
        onChange={(formula) => change(setEntry(list, at, { formula }))}
        {...markOf(row, 'formula', true)}
      />
      <CheckBox
        label="For skills"
        checked={entry.appliesTo === 'skills'}
        onChange={(isOn) => change(setEntry(list, at, { appliesTo: isOn ? 'skills' : undefined }))}
      />
    </EntryLine>
  )
})
