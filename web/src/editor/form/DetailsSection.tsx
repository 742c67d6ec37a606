import { memo } from 'react'
import { asList } from '../../sheet/options.ts'
import { asText } from '../../ui/use-typed.ts'
import { ChoiceBox, EditorSection } from './boxes.tsx'
import { AddButton, EntryLine, markOf } from './EntryLine.tsx'
import { type Entry, setEntry } from './entries.ts'
import { type EntryRow, type FormKit, rowsOf } from './kit.ts'
import { useTyping } from './use-typing.ts'

const FIELD_KINDS = [
  ['text', 'Words'],
  ['number', 'A number'],
  ['boolean', 'Yes or no'],
  ['select', 'Pick from a list'],
] as const

const EMPTY: Record<string, unknown> = { text: '', number: 0, boolean: false }

export function DetailsSection({ kit }: { kit: FormKit }) {
  return (
    <EditorSection
      title="Details"
      explanation="The things written at the top of a sheet: a name, a level, a background, a calling."
    >
      {rowsOf(kit, 'fields').map((row) => (
        <DetailRow key={row.at} {...row} />
      ))}
      <AddButton kit={kit} list="fields" label="Detail" starts={{ type: 'text', default: '' }} />
    </EditorSection>
  )
}

const DetailRow = memo(function DetailRow(row: EntryRow) {
  const { list, at, entry, change } = row
  const type = asText(entry.type ?? 'text')
  const isKnown = FIELD_KINDS.some(([kind]) => kind === type)
  return (
    <EntryLine row={row}>
      {isKnown ? (
        <ChoiceBox
          label="Kind"
          value={type}
          options={FIELD_KINDS}
          onChange={(kind) => change(setEntry(list, at, asKind(entry, kind)))}
          {...markOf(row, 'type')}
        />
      ) : (
        <span className="hint">Advanced ({type}) — kept as it is</span>
      )}
      {type === 'select' && <ChoicesBox row={row} />}
    </EntryLine>
  )
})

function asKind({ options }: Entry, type: string): Entry {
  if (type !== 'select') return { type, default: EMPTY[type], options: undefined }
  const choices = asList(options).length > 0 ? asList(options) : ['One', 'Two']
  return { type, options: choices, default: choices[0] }
}

const CHOICES = 'Choices, separated by commas'

/** Keeps what is typed while somebody types it: the list that is stored of it has no comma at its end. */
function ChoicesBox({ row }: { row: EntryRow }) {
  const { list, at, entry, change } = row
  const { text, type, leave } = useTyping(asList(entry.options).join(', '), (typed) => {
    const options = typed
      .split(',')
      .map((each) => each.trim())
      .filter(Boolean)
    const isChoice = options.some((each) => each === entry.default)
    const usual = isChoice ? entry.default : (options[0] ?? '')
    change(setEntry(list, at, { options, default: usual }))
  })
  return (
    <input
      className="input"
      aria-label={CHOICES}
      placeholder={CHOICES}
      autoComplete="off"
      value={text}
      onBlur={leave}
      onChange={({ target }) => type(target.value)}
      {...markOf(row, 'options', true)}
    />
  )
}
