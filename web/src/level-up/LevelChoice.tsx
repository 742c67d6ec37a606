import { useId } from 'react'
import type { Character, LevelChoice as Choice } from '../../../engine/types.ts'
import { MAX_OWN_CHOICE } from '../../../protocol/index.ts'
import { textOption } from '../sheet/options.ts'
import type { PackEntry, PackFile } from '../sheet/pack-file.ts'
import { IncreasePicker } from './IncreasePicker.tsx'
import { increaseOf, isMade, type Pick } from './picks.ts'
import '../ui/Field.css'

const OWN = ' own'

/** One thing that the next level asks: a subclass, a feat, a style. */
export function LevelChoice({
  pack,
  character,
  choice,
  pick,
  onPick,
  entryOf,
}: {
  pack: PackFile
  character: Character
  choice: Choice
  pick: Pick | undefined
  onPick: (pick?: Pick) => void
  entryOf: (choice: Choice, key: string) => PackEntry | undefined
}) {
  const id = useId()
  const entries = choice.options.flatMap((key) => entryOf(choice, key) ?? [])
  const chosen = pick?.ref === undefined ? undefined : entryOf(choice, pick.ref)
  const increase = increaseOf(chosen)
  const typed = pick?.name !== undefined
  const needs = textOption(chosen?.prerequisite)
  return (
    <div className="level-choice">
      <label htmlFor={id}>{choice.name}</label>
      <select
        id={id}
        className="input"
        data-due={!isMade(choice, pick, chosen) || undefined}
        value={typed ? OWN : (pick?.ref ?? '')}
        onChange={({ target: { value } }) =>
          onPick(value === '' ? undefined : value === OWN ? { name: '' } : { ref: value })
        }
      >
        <option value="">Choose…</option>
        {byGroup(entries).map(([group, members]) => {
          const options = members.map(({ key, name }) => (
            <option key={key} value={key}>
              {name ?? key}
            </option>
          ))
          return group === '' ? (
            options
          ) : (
            <optgroup key={group} label={group}>
              {options}
            </optgroup>
          )
        })}
        {choice.custom && <option value={OWN}>Another (type it)…</option>}
      </select>
      {typed && (
        <input
          className="input"
          aria-label={`Name of your ${choice.name.toLowerCase()}`}
          placeholder={`Name of your ${choice.name.toLowerCase()}`}
          autoComplete="off"
          maxLength={MAX_OWN_CHOICE}
          value={pick?.name}
          onChange={({ target }) => onPick({ name: target.value })}
        />
      )}
      {needs && <p className="hint">Needs: {needs}</p>}
      {chosen?.description && <p className="hint">{chosen.description}</p>}
      {chosen && increase && (
        <IncreasePicker
          key={chosen.key}
          pack={pack}
          character={character}
          inc={increase}
          value={pick?.increases ?? {}}
          onChange={(increases) => onPick({ ref: chosen.key, increases })}
        />
      )}
    </div>
  )
}

/** In the order in which the groups first appear; those without one are a group of their own. */
function byGroup(entries: PackEntry[]): [string, PackEntry[]][] {
  const groups = new Map<string, PackEntry[]>()
  for (const entry of entries) {
    const group = entry.group ?? ''
    const members = groups.get(group) ?? []
    groups.set(group, [...members, entry])
  }
  return [...groups]
}
