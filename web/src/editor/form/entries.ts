// What can be done with the entries of a game system, such as its abilities or its pools. Each edit makes a new form of
// the old one.
import { isRecord } from '../../../../engine/records.ts'
import type { PackDraft } from '../../../../protocol/index.ts'
import { asList } from '../../sheet/options.ts'
import { type EntryList, keyFromName, renameKey, takenKeys } from './keys.ts'
import { changeEach, withMembers } from './share.ts'
import { addToSheet, removeFromSheet, removeFromStatRows } from './sheet-places.ts'

export interface Form {
  draft: PackDraft
  /** Keys that were never saved, and still follow their entry's name. */
  fresh: ReadonlySet<string>
}

export type Edit = (form: Form) => Form
/** An entry as its file has it. */
export type Entry = Record<string, unknown>

const onDraft =
  (change: (draft: PackDraft) => PackDraft): Edit =>
  ({ draft, fresh }) => ({ draft: change(draft), fresh })

/** Sets members of the whole; those that are undefined go. */
export const setMembers = (changes: PackDraft): Edit =>
  onDraft((draft) => withMembers(draft, changes))

/** By their place in the file, since what somebody wrote by hand may have one key twice. */
export const setEntry = (list: EntryList, at: number, changes: Entry): Edit =>
  onDraft((draft) => withEntry(draft, list, at, changes))

/** Whether the sheet has this number among its tiles. */
export const showNumber = (key: string, isOn: boolean): Edit =>
  onDraft((draft) => (isOn ? addToSheet(draft, 'derived', key) : removeFromStatRows(draft, key)))

export const addEntry =
  (list: EntryList, name: string, starts: Entry): Edit =>
  ({ draft, fresh }) => {
    const key = keyFromName(name, takenKeys(draft))
    const entries = [...asList(draft[list]), { key, name, ...starts }]
    return {
      draft: addToSheet({ ...draft, [list]: entries }, list, key),
      fresh: new Set([...fresh, key]),
    }
  }

export const removeEntry = (list: EntryList, at: number): Edit =>
  onDraft((draft) => {
    const entries = asList(draft[list])
    const left = { ...draft, [list]: entries.filter((_, place) => place !== at) }
    return removeFromSheet(left, keyOf(entries[at]))
  })

export const nameEntry =
  (list: EntryList, at: number, name: string): Edit =>
  ({ draft, fresh }) => {
    const entry = asList(draft[list])[at]
    const key = keyOf(entry)
    const named = withEntry(nameModifier(draft, entry, name), list, at, { name })
    if (!fresh.has(key)) return { draft: named, fresh }
    const taken = takenKeys(draft)
    taken.delete(key)
    const next = keyFromName(name, taken)
    if (next === key) return { draft: named, fresh }
    return {
      draft: withEntry(renameKey(named, key, next), list, at, { key: next }),
      fresh: new Set([...fresh, next].filter((each) => each !== key)),
    }
  }

/** An ability's modifier stands beside its skills, and goes by its name until somebody gives it another. */
const nameModifier = (draft: PackDraft, ability: unknown, name: string): PackDraft =>
  withMembers(draft, {
    derived: changeEach(draft.derived, (each) =>
      isRecord(ability) &&
      each.key === `${ability.key}Mod` &&
      each.name === `${ability.name} Modifier`
        ? withMembers(each, { name: `${name} Modifier` })
        : each,
    ),
  })

const withEntry = (draft: PackDraft, list: EntryList, at: number, changes: Entry): PackDraft =>
  withMembers(draft, {
    [list]: changeEach(draft[list], (entry, place) =>
      place === at ? withMembers(entry, changes) : entry,
    ),
  })

const keyOf = (entry: unknown): string =>
  isRecord(entry) && typeof entry.key === 'string' ? entry.key : ''
