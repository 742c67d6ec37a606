// One list of the character: its rows in order and in groups, and the catalog that more of them come from.
import { useCallback, useMemo, useRef, useState } from 'react'
import { placesBefore } from '../../../../engine/character/places-before.ts'
import type { SheetList } from '../../../../engine/types.ts'
import { Button } from '../../ui/Button.tsx'
import { TOUCH, useMedia } from '../../ui/use-media.ts'
import { CatalogPicker } from '../catalog/CatalogPicker.tsx'
import { ItemCard } from '../catalog/ItemCard.tsx'
import { pickerStartFilters } from '../catalog/picker-start-filters.ts'
import { type Shareable, shareCallback } from '../catalog/share-callback.ts'
import { useCatalog } from '../catalog/use-catalog.ts'
import { textOption } from '../options.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import { type Slots, slotsOf } from '../spells/slots.ts'
import { type SectionProps, useFocus } from '../types.ts'
import { ListRow } from './ListRow.tsx'
import { addRow } from './rows.ts'
import { traitsOf } from './traits.ts'
import { useDropTarget } from './use-drop-target.ts'
import { useFocusedRow } from './use-focused-row.ts'
import { useGroups } from './use-groups.ts'
import { useInStep } from './use-in-step.ts'
import { useKept } from './use-kept.ts'
import { useRowActions } from './use-row-actions.ts'
import './ListSection.css'

export function ListSection(props: SectionProps) {
  const isShown = ({ key }: { key: string }) => key === props.section.list
  const list = props.pack.lists?.find(isShown)
  const shown = props.sheet.lists.find(isShown)
  return list && shown ? <Rows {...props} list={list} shown={shown} /> : null
}

const NONE: readonly never[] = []

function Rows({
  section,
  list,
  shown,
  ...context
}: SectionProps & { list: PackListFile; shown: SheetList }) {
  const { pack, sheet, character, update } = context
  const stored = character.lists[list.key] ?? NONE
  const { items, owned, full, pick } = useCatalog(context, list)
  const [picking, setPicking] = useState(false)
  const touch = useMedia(TOUCH)
  const [card, setCard] = useState<Shareable | null>(null)
  /** The place of the row whose editor is open. */
  const [editing, setEditing] = useState<number | null>(null)
  const [before, setBefore] = useState(stored)
  if (stored !== before) {
    setBefore(stored)
    // Somebody else may have taken away another one, and what is typed isn’t meant for the next.
    if (editing !== null && before[editing]) {
      const place = placesBefore(before, stored).indexOf(editing)
      setEditing(place < 0 ? null : place)
    }
  }
  const { rows, held, onRemoved } = useInStep(shown.rows, stored)
  const actions = useRowActions(context, list, { edit: setEditing, read: setCard, onRemoved })
  const slots = useKept<readonly Slots[]>(list.casting ? slotsOf(list.casting, sheet) : NONE)
  const { share } = useFocus()
  useFocusedRow(list.key, shown.rows, setCard)
  const dropTarget = useDropTarget(list, items, pick)
  const addButton = useRef<HTMLButtonElement>(null)
  const readEntry = useCallback((values: PackEntry) => setCard({ values }), [])

  const traits = useMemo(() => traitsOf(list, section), [list, section])
  const groups = useGroups(rows, list, section, traits, editing)
  const addEmpty = () => {
    update((next) => addRow(next, list, {}))
    setEditing(stored.length)
  }

  const itemCard = (
    <ItemCard
      list={list}
      row={card}
      pack={pack}
      onClose={() => setCard(null)}
      onShare={shareCallback(share, list)(card)}
    />
  )
  if (groups.length === 0 && section.only && section.hideEmpty !== false) return itemCard
  const name = list.name ?? list.key
  const heading = textOption(section.name) ?? name
  return (
    <section className="sheet-list" aria-label={heading} {...dropTarget}>
      <header>
        <SectionHeading text={heading} />
        {section.adding !== false && (
          <Button
            ref={addButton}
            look={picking ? 'plain' : 'quiet'}
            size="small"
            // Not `disabled`: the picker gives it the focus back.
            off={full}
            {...(list.catalog && { 'aria-expanded': picking })}
            onClick={list.catalog ? () => setPicking(!picking) : addEmpty}
          >
            {picking ? 'Done' : '+ Add'}
          </Button>
        )}
      </header>
      {picking && (
        <CatalogPicker
          list={list}
          listName={name}
          items={items}
          preview={list.picker}
          filters={list.filters}
          startWith={pickerStartFilters(pack, character, list.filters)}
          owned={owned}
          onPick={pick}
          onCustom={addEmpty}
          onRead={readEntry}
          onClose={() => {
            setPicking(false)
            addButton.current?.focus()
          }}
        />
      )}
      {itemCard}
      {groups.length === 0 && !picking && (
        <p className="hint">
          {section.only
            ? 'None ready.'
            : `Nothing here yet. Press + Add, then ${touch ? 'tap' : 'click'} an item or drag it here.`}
        </p>
      )}
      <fieldset disabled={held}>
        {groups.map((group) => (
          <div key={group.name}>
            {group.name && (
              <h4 className="label">
                {group.name} <span>{group.rows.length}</span>
              </h4>
            )}
            <ul className="list-rows">
              {group.rows.map((row) => (
                <ListRow
                  key={row.id}
                  pack={pack}
                  list={list}
                  traits={traits}
                  row={row.shown}
                  stored={row.stored}
                  place={row.place}
                  isEditing={editing === row.place}
                  slots={slots}
                  actions={actions}
                />
              ))}
            </ul>
          </div>
        ))}
      </fieldset>
    </section>
  )
}
