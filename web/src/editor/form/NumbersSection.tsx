import { memo } from 'react'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { asText } from '../../ui/use-typed.ts'
import { EditorSection, FormulaBox } from './boxes.tsx'
import { AddButton, EntryLine, markOf, nameOf } from './EntryLine.tsx'
import { setEntry, showNumber } from './entries.ts'
import { FormulaNames } from './FormulaNames.tsx'
import { type EntryRow, type FormKit, rowsOf } from './kit.ts'
import { onStatRow } from './sheet-places.ts'

export function NumbersSection({ kit }: { kit: FormKit }) {
  const isShown = onStatRow(kit.draft)
  return (
    <EditorSection
      title="Worked-out numbers"
      explanation="Numbers the game works out for you — a modifier from an ability, a defence, how much a character can carry. Write the sum; the sheet does the arithmetic."
    >
      <FormulaNames kit={kit} />
      {rowsOf(kit, 'derived').map((row) => (
        <NumberRow key={row.at} {...row} isShown={isShown(row.entry.key)} />
      ))}
      <AddButton kit={kit} list="derived" label="Number" starts={{ formula: '0' }} />
    </EditorSection>
  )
}

const NumberRow = memo(function NumberRow({ isShown, ...row }: EntryRow & { isShown: boolean }) {
  const { list, at, entry, change } = row
  return (
    <EntryLine row={row}>
      <FormulaBox
        label={`How ${nameOf(entry)} is worked out`}
        placeholder="e.g. 10 + agility"
        value={entry.formula}
        onChange={(formula) => change(setEntry(list, at, { formula }))}
        {...markOf(row, 'formula', true)}
      />
      <CheckBox
        label="On the sheet"
        title="Show it on the character sheet"
        checked={isShown}
        onChange={(isOn) => change(showNumber(asText(entry.key), isOn))}
      />
    </EntryLine>
  )
})
