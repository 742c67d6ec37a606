// What a GM decides about a table, the same before it exists and while it runs. Whoever shows this keeps the
// value, and is handed a whole new one at every change.
import { MAX_GAME_NAME, MAX_PASSWORD, MAX_SEATS } from '../../../protocol/index.ts'
import { CheckBox } from '../ui/CheckBox.tsx'
import { Field } from '../ui/Field.tsx'
import { selectAll } from '../ui/select-all.ts'
import type { GameSystem } from './use-game-systems.ts'
import './TableOptionsForm.css'

export interface TableOptions {
  name: string
  /** Empty for none. */
  password: string
  systemId: string
  /** Null for as many as the GM's membership allows. */
  maxPlayers: number | null
  listed: boolean
  shareContent: boolean
  /** Ids of the GM's own things that the table may use. */
  shared?: string[]
}

export interface OwnedItem {
  id: string
  name: string
  kindName: string
}

/** What the GM's membership allows. */
export interface Allowance {
  shareContent?: boolean
  maxPlayers?: number | null
}

export function TableOptionsForm({
  value,
  systems = [],
  allowance = null,
  owns = null,
  mode = 'hosting',
  busy = false,
  onChange,
  onEnter,
  onSeatsLeft,
}: {
  value: TableOptions
  systems?: readonly GameSystem[]
  allowance?: Allowance | null
  /** Null while they are being fetched. */
  owns?: readonly OwnedItem[] | null
  mode?: 'hosting' | 'live'
  busy?: boolean
  onChange: (value: TableOptions) => void
  /** For a name or a password that waits for it. In a form, Enter sends all of it. */
  onEnter?: (typed: 'name' | 'password') => void
  /** Nobody types a number of seats any more. */
  onSeatsLeft?: () => void
}) {
  const change = (changed: Partial<TableOptions>) => onChange({ ...value, ...changed })
  const live = mode === 'live'
  const mayShare = allowance?.shareContent !== false
  const mostSeats = Number.isFinite(allowance?.maxPlayers) ? allowance?.maxPlayers : null
  const system = systems.find(({ id }) => id === value.systemId)
  const shared = value.shared ?? []
  return (
    <fieldset className="table-options" disabled={busy}>
      <Field
        label="Game name"
        hint="What players see in the server browser. Two games may share a name — they are told apart by who runs them."
      >
        <input
          className="input"
          maxLength={MAX_GAME_NAME}
          placeholder="Tuesday Night"
          autoComplete="off"
          value={value.name}
          onChange={(event) => change({ name: event.target.value })}
          onKeyDown={({ key }) => key === 'Enter' && onEnter?.('name')}
        />
      </Field>
      <Field
        label="Password"
        hint={
          live
            ? 'Changing this does not disturb anyone already sitting down.'
            : 'Players need this to join. You can set or remove it later.'
        }
      >
        <input
          className="input"
          type="password"
          maxLength={MAX_PASSWORD}
          placeholder={live ? 'leave empty to remove it' : 'leave empty for no password'}
          autoComplete="off"
          value={value.password}
          onChange={(event) => change({ password: event.target.value })}
          onKeyDown={({ key }) => key === 'Enter' && onEnter?.('password')}
        />
      </Field>
      {systems.length > 0 && (
        <Field
          label="Rules"
          hint={`Character sheets come from ${system?.name ?? 'the rules you pick'}. You can switch later without losing anyone’s character.`}
        >
          <select
            className="input"
            value={value.systemId}
            onChange={(event) => change({ systemId: event.target.value })}
          >
            {!system && (
              <option value={value.systemId} hidden>
                {value.systemId}
              </option>
            )}
            {systems.map(({ id, name, source }) => (
              <option key={id} value={id}>
                {source === 'yours' ? `${name} (made here)` : name}
              </option>
            ))}
          </select>
        </Field>
      )}
      <Field
        label="Seats"
        hint={`How many people this table seats, you included. Leave it empty for as many as your membership allows${mostSeats ? ` (${mostSeats})` : ''}. Lowering it later never turns out anyone already sitting down.`}
      >
        <input
          className="input"
          type="number"
          min={1}
          max={mostSeats ?? MAX_SEATS}
          placeholder="as many as fit"
          value={value.maxPlayers ?? ''}
          onFocus={selectAll}
          onChange={({ target }) =>
            change({ maxPlayers: target.value === '' ? null : Number(target.value) })
          }
          onBlur={onSeatsLeft}
        />
      </Field>
      <CheckBox
        label="Show this game in the server browser."
        note="Unlisted games are still joinable by anyone with the address — it hides the game, it does not lock it."
        checked={value.listed !== false}
        onChange={(listed) => change({ listed })}
      />
      <CheckBox
        label="Share the content I own with everyone at this table."
        note={
          mayShare
            ? 'While they are at your table, your players can use what you lend them. It stays yours, and stops when they leave.'
            : 'Your membership doesn’t include sharing your content yet.'
        }
        checked={value.shareContent === true}
        disabled={!mayShare}
        onChange={(share) => change({ shareContent: share, shared: share ? shared : [] })}
      />
      {value.shareContent && mayShare && (
        <Lending owns={owns} shared={shared} onChange={(lent) => change({ shared: lent })} />
      )}
    </fieldset>
  )
}

function Lending({
  owns,
  shared,
  onChange,
}: {
  owns: readonly OwnedItem[] | null
  shared: string[]
  onChange: (shared: string[]) => void
}) {
  if (!owns) return <p className="table-options-note">Looking at what you own…</p>
  if (owns.length === 0) {
    return (
      <p className="table-options-note">
        You don’t own anything shareable yet. When you do, it will be listed here and you can choose
        what goes on the table.
      </p>
    )
  }
  return (
    <fieldset>
      <legend>Lend to this table</legend>
      {owns.map(({ id, name, kindName }) => (
        <CheckBox
          key={id}
          label={name}
          note={kindName}
          checked={shared.includes(id)}
          onChange={(lend) =>
            onChange(lend ? [...shared, id] : shared.filter((other) => other !== id))
          }
        />
      ))}
    </fieldset>
  )
}
