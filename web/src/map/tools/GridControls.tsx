import { type Grid, MAX_SQUARE_FEET, MAX_SQUARES, MIN_SQUARES } from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { selectAll } from '../../ui/select-all.ts'
import { useTyped } from '../../ui/use-typed.ts'

export function GridControls({
  grid,
  hasPicture,
  rows,
  table,
}: {
  grid: Grid
  hasPicture: boolean
  rows: number
  table: TableHandle
}) {
  const change = (changed: Partial<Grid>) => table.setGrid({ ...grid, ...changed })
  return (
    <div className="grid-controls">
      <GridNumber
        label="Squares across"
        value={grid.squares}
        min={MIN_SQUARES}
        max={MAX_SQUARES}
        onDone={(squares) => change({ squares })}
      />
      {hasPicture ? (
        <span>× {Math.round(rows)} down</span>
      ) : (
        <GridNumber
          label="Squares down"
          value={grid.rows ?? grid.squares}
          min={MIN_SQUARES}
          max={MAX_SQUARES}
          onDone={(down) => change({ rows: down })}
        />
      )}
      <GridNumber
        label="Feet per square"
        value={grid.feet}
        min={1}
        max={MAX_SQUARE_FEET}
        onDone={(feet) => change({ feet })}
      />
      <CheckBox
        label="Show the grid"
        checked={grid.show !== false}
        onChange={(show) => change({ show })}
      />
    </div>
  )
}

const NOT_TYPED = 'insertReplacementText'

/** A typed number counts once it is done, or the map would jump to 2 squares on the way to 24; a step counts at once. */
function GridNumber({
  label,
  value,
  min,
  max,
  onDone,
}: {
  label: string
  value: number
  min: number
  max: number
  onDone: (value: number) => void
}) {
  const { text, type, leave } = useTyped(String(value))
  const done = (given: string) => {
    const read = Math.min(max, Math.max(min, Math.round(Number(given))))
    if (given && read !== value) onDone(read)
  }
  return (
    <label>
      {label}
      <input
        className="input"
        type="number"
        min={min}
        max={max}
        value={text}
        onFocus={selectAll}
        onChange={({ target, nativeEvent: event }) => {
          type(target.value)
          const typing = event instanceof InputEvent && event.inputType !== NOT_TYPED
          if (!typing) done(target.value)
        }}
        onBlur={() => {
          done(text)
          leave()
        }}
        onKeyDown={({ key, currentTarget }) => {
          if (key === 'Enter') currentTarget.blur()
        }}
      />
    </label>
  )
}
