import { memo } from 'react'
import { isRecord } from '../../../../engine/records.ts'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { asText } from '../../ui/use-typed.ts'
import { ChoiceBox, EditorSection, FormulaBox } from './boxes.tsx'
import { AddButton, EntryLine, markOf, nameOf } from './EntryLine.tsx'
import { setEntry } from './entries.ts'
import { type EntryRow, type FormKit, rowsOf } from './kit.ts'

const REFILLS = [
  ['longRest', 'After a long rest'],
  ['shortRest', 'After any rest'],
  ['manual', 'Only when changed by hand'],
] as const

const AS_WRITTEN = ''

export function PoolsSection({ kit }: { kit: FormKit }) {
  return (
    <EditorSection
      title="Pools"
      explanation="Things that go up and down during play: health, ammunition, luck. Each has a maximum, and may refill after resting."
    >
      {rowsOf(kit, 'resources').map((row) => (
        <PoolRow key={row.at} {...row} />
      ))}
      <AddButton
        kit={kit}
        list="resources"
        label="Pool"
        starts={{ max: '10', recoverOn: 'longRest' }}
      />
    </EditorSection>
  )
}

const PoolRow = memo(function PoolRow(row: EntryRow) {
  const { list, at, entry, change } = row
  const refill = asText(entry.recoverOn)
  // Rules of its own for each kind of rest go before the word.
  const isKnown = !isRecord(entry.recover) && REFILLS.some(([known]) => known === refill)
  const kept = [AS_WRITTEN, `Kept as written (${refill || 'none'})`] as const
  return (
    <EntryLine row={row}>
      <FormulaBox
        label={`The most ${nameOf(entry)} can be`}
        placeholder="Maximum, e.g. 10 + might"
        value={entry.max}
        onChange={(max) => change(setEntry(list, at, { max }))}
        {...markOf(row, 'max', true)}
      />
      <ChoiceBox
        label="Refills"
        value={isKnown ? refill : AS_WRITTEN}
        options={isKnown ? REFILLS : [...REFILLS, kept]}
        onChange={(recoverOn) => change(setEntry(list, at, { recoverOn, recover: undefined }))}
        {...markOf(row, 'recoverOn')}
      />
      <CheckBox
        label="It’s health"
        title="Draw it as a heart, the way health is"
        checked={entry.display === 'vitality'}
        onChange={(isHealth) =>
          change(setEntry(list, at, { display: isHealth ? 'vitality' : undefined }))
        }
      />
    </EntryLine>
  )
})
