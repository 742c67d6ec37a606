import { LoneTick } from '../fields/Tick.tsx'
import type { PackColumn } from '../pack-file.ts'

/** The one value of a row that is changed most: whether a spell is prepared, where a thing is kept. */
export function QuickToggle({
  column: { key, name = key, type, options = [] },
  value,
  rowName,
  onChange,
}: {
  column: PackColumn
  value: unknown
  rowName: string
  onChange: (value: unknown) => void
}) {
  const named = { 'aria-label': `${name}: ${rowName}`, title: name }
  if (type === 'boolean') {
    return <LoneTick {...named} checked={value === true} onChange={onChange} />
  }
  const choices: readonly unknown[] = options
  const place = choices.indexOf(value)
  return (
    // The menu itself lies unseen over its value: it may be as large as a finger and a phone's menus need.
    <span className="list-toggle" data-choice={place}>
      <span aria-hidden="true">{options[place]}</span>
      <select
        {...named}
        value={place}
        onChange={({ target }) => onChange(options[Number(target.value)])}
      >
        {place < 0 && <option value={-1} hidden disabled />}
        {options.map((option, at) => (
          <option key={option} value={at}>
            {option}
          </option>
        ))}
      </select>
    </span>
  )
}
