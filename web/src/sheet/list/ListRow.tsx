import { memo, useRef } from 'react'
import type { SheetRow, StoredRow } from '../../../../engine/types.ts'
import type { PackFile, PackListFile } from '../pack-file.ts'
import { CastControl } from '../spells/CastControl.tsx'
import type { Slots } from '../spells/slots.ts'
import { RowTags } from '../tags/RowTags.tsx'
import { WhatIsButton } from '../WhatIsButton.tsx'
import { QuickToggle } from './QuickToggle.tsx'
import { RollChips } from './RollChips.tsx'
import { RowCounter } from './RowCounter.tsx'
import { RowEditor } from './RowEditor.tsx'
import { RowSwitch } from './RowSwitch.tsx'
import { summaryText } from './summary.ts'
import type { ListTraits } from './traits.ts'
import type { RowActions } from './use-row-actions.ts'
import './ListRow.css'

export interface ListRowProps {
  pack: PackFile
  list: PackListFile
  traits: ListTraits
  row: SheetRow
  stored: StoredRow | undefined
  /** Where the row is stored right now; the sheet may not know yet that others before it are gone. */
  place: number
  isEditing: boolean
  slots: readonly Slots[]
  actions: RowActions
}

/** One line of name, one of facts, and what can be done with it. Lists have hundreds of them. */
export const ListRow = memo(function ListRow({
  pack,
  list,
  traits: { named, toggle, rowSwitch, counter },
  row,
  stored,
  place,
  isEditing,
  slots,
  actions,
}: ListRowProps) {
  const { values } = row
  const name = String(values.name || '')
  const summary = summaryText(list, values)
  // What was just chosen is stored already, but not yet on the sheet.
  const newest = { ...values, ...stored }
  const change = (column: string, value: unknown) => actions.change(place, column, value)
  // The server knows a row by its place on the sheet. While rows before it are being removed, that is in doubt.
  const inDoubt = row.index !== place
  const line = useRef<HTMLLIElement>(null)
  return (
    <li className="list-row" ref={line}>
      <div className="list-row-head">
        {toggle && (
          <QuickToggle
            column={toggle}
            value={newest[toggle.key]}
            rowName={name || 'this'}
            onChange={(value) => change(toggle.key, value)}
          />
        )}
        {named && <WhatIsButton label={name || 'this'} onOpen={() => actions.read(row)} />}
        <button
          type="button"
          className="list-row-name"
          aria-expanded={isEditing}
          onClick={() => actions.edit(place)}
        >
          <b>{named ? name || 'Unnamed' : summary || 'Entry'}</b>
          {named && summary && <small>{summary}</small>}
        </button>
        {counter && (
          <RowCounter
            counter={counter}
            values={newest}
            onChange={(count) => change(counter.column, count)}
          />
        )}
        {/* Says the same as the name, to those who see it. */}
        <button
          type="button"
          className="list-row-mark"
          tabIndex={-1}
          aria-hidden="true"
          onClick={() => actions.edit(place)}
        >
          {isEditing ? '▾' : '✎'}
        </button>
      </div>
      <div className="list-row-deeds">
        {rowSwitch && (rowSwitch.needs === undefined || values[rowSwitch.needs]) ? (
          <RowSwitch
            rowSwitch={rowSwitch}
            value={newest[rowSwitch.column]}
            onChange={(value) => change(rowSwitch.column, value)}
          />
        ) : null}
        <RollChips
          list={list}
          row={row}
          disabled={inDoubt}
          onRoll={(roll) => actions.roll(row, roll)}
        />
        {list.casting && (
          <CastControl list={list} row={row} slots={slots} disabled={inDoubt} act={actions.act} />
        )}
      </div>
      {list.tags && (
        <RowTags
          pack={pack}
          list={list}
          tags={list.tags}
          row={row}
          stored={stored}
          setTags={(tags) => actions.tag(place, tags)}
        />
      )}
      {isEditing && (
        <RowEditor
          pack={pack}
          list={list}
          values={newest}
          onChange={change}
          onRemove={() => {
            focusNeighbour(line.current)
            actions.remove(place)
          }}
        />
      )}
    </li>
  )
})

/** Whoever works by keyboard goes on from the next row when this one is gone. */
function focusNeighbour(line: Element | null): void {
  const neighbour = line?.nextElementSibling ?? line?.previousElementSibling
  neighbour?.querySelector<HTMLElement>('.list-row-name')?.focus({ preventScroll: true })
}
