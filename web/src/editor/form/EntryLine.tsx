// One entry of the game system on one line: its name with its key, its own boxes, the way to remove it, and under them
// what is wrong with it.
import { type ReactNode, useState } from 'react'
import { asList } from '../../sheet/options.ts'
import { Button } from '../../ui/Button.tsx'
import { asText } from '../../ui/use-typed.ts'
import { errorsAt } from '../problems.ts'
import { marked, ProblemList } from './boxes.tsx'
import { addEntry, type Entry, nameEntry, removeEntry } from './entries.ts'
import { followSum } from './formula-box.ts'
import type { EntryList } from './keys.ts'
import { type EntryRow, errorsBesideRows, type FormKit } from './kit.ts'
import { useTyping } from './use-typing.ts'

/** How an entry is spoken of. */
export const nameOf = ({ name, key }: Entry): string => asText(name) || asText(key)

const pathOf = ({ list, at }: EntryRow) => `${list}.${at}`

/** The mark of a box that edits this member. An error of the whole entry marks the member that is handed in as its main. */
export function markOf(row: EntryRow, member: string, isMain = false) {
  const isWrong =
    errorsAt(row.errors, `${pathOf(row)}.${member}`).length > 0 ||
    (isMain && row.errors.some(({ path }) => path === pathOf(row)))
  return marked(isWrong, pathOf(row))
}

export function EntryLine({
  row,
  note,
  children,
}: {
  row: EntryRow
  /** Stands under the line. */
  note?: string
  children: ReactNode
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend of its own
    <div className="editor-entry" data-list={row.list} role="group" aria-label={nameOf(row.entry)}>
      <NameAndKey row={row} />
      {children}
      <RemoveButton row={row} />
      {note && <p className="editor-entry-note hint">{note}</p>}
      <ProblemList problems={row.errors} id={pathOf(row)} />
    </div>
  )
}

function NameAndKey({ row }: { row: EntryRow }) {
  const { list, at, entry, isFresh, errors, change } = row
  const key = asText(entry.key)
  const { text, type, leave } = useTyping(asText(entry.name), (name) =>
    change(nameEntry(list, at, name)),
  )
  const [isNew] = useState(isFresh)
  const isWrong = ['name', 'key'].some(
    (member) => errorsAt(errors, `${pathOf(row)}.${member}`).length > 0,
  )
  return (
    <span className="editor-name">
      <input
        className="input"
        aria-label="Name"
        autoComplete="off"
        // biome-ignore lint/a11y/noAutofocus: whoever adds something names it next
        autoFocus={isNew}
        ref={isNew ? selectText : undefined}
        value={text}
        onBlur={leave}
        onChange={({ target }) => type(target.value)}
        {...marked(isWrong, pathOf(row))}
      />
      <code
        data-fresh={isFresh || undefined}
        title={
          isFresh
            ? 'Follows the name until you save'
            : 'Fixed once saved: characters at your tables are stored under it'
        }
      >
        {list === 'skills' ? `skills.${key}.mod` : key}
      </code>
    </span>
  )
}

/** Once, when the box comes: the first letter replaces the name that it starts with, and no later one what was typed. */
const selectText = (box: HTMLInputElement | null) => box?.select()

function RemoveButton({ row: { list, at, entry, change, formulaBox } }: { row: EntryRow }) {
  return (
    <Button
      look="quiet"
      size="icon"
      className="editor-remove"
      title="Remove"
      aria-label={`Remove ${nameOf(entry)}`}
      onClick={({ currentTarget }) => {
        followSum(formulaBox, currentTarget.closest('.editor-entry'))
        change(removeEntry(list, at))
      }}
    >
      ✕
    </Button>
  )
}

/** Stands under the rows of a list, with the mistakes that belong to none of them. */
export function AddButton({
  kit,
  list,
  label,
  starts,
}: {
  kit: FormKit
  list: EntryList
  label: string
  /** What a new entry has besides its name and key. */
  starts: Entry
}) {
  const isList = kit.draft[list] === undefined || asList(kit.draft[list]) === kit.draft[list]
  return (
    <>
      <ProblemList problems={errorsBesideRows(kit, list)} />
      {/* What somebody wrote by hand in place of a list isn't written over. */}
      {isList && (
        <Button
          look="quiet"
          className="editor-add"
          onClick={() => kit.change(addEntry(list, label, starts))}
        >
          + Add {label.toLowerCase()}
        </Button>
      )}
    </>
  )
}
