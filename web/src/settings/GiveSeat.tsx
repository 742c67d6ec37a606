import { useState } from 'react'
import type { AsideSeat } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { Field } from '../ui/Field.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { useNote } from '../ui/use-note.ts'
import './GiveSeat.css'

/** For players who sit down as somebody new, because their page has lost the code of the seat where they played. */
export function GiveSeat({
  table,
  setAside,
}: {
  table: TableHandle
  setAside: readonly AsideSeat[]
}) {
  const players = table.use((state) => state.players)
  const ownId = table.use(({ me }) => me?.id)
  const [to, setTo] = useState('')
  const [seatId, setSeatId] = useState('')
  const { busy, ask } = useAsked()
  const { note, say } = useNote()

  const here = players.filter(({ id, online }) => online && id !== ownId)
  const free = [...players.filter(({ online }) => !online), ...setAside]
  const newcomer = here.find(({ id }) => id === to)
  const seat = free.find(({ id }) => id === seatId)

  async function give() {
    if (!newcomer || !seat) return
    const asked = ask(() => table.giveSeat(seat.id, newcomer.id))
    if (!(await say(asked, `${newcomer.name} has the seat of ${seat.name} now.`))) return
    setTo('')
    setSeatId('')
  }
  if (free.length === 0 && !note) return null
  return (
    <details className="give-seat">
      <summary>Is somebody back on another device?</summary>
      <p>
        They sit down under a new name. Then give them the seat where they played: its character,
        portrait and token come along.
      </p>
      <Field label="Who came back">
        <select
          className="input"
          value={newcomer?.id ?? ''}
          disabled={busy}
          onChange={({ target }) => setTo(target.value)}
        >
          <option value="">Pick somebody…</option>
          {here.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
      </Field>
      <Field label="Their old seat">
        <select
          className="input"
          value={seat?.id ?? ''}
          disabled={busy}
          onChange={({ target }) => setSeatId(target.value)}
        >
          <option value="">Pick a seat…</option>
          {free.map(({ id, name, character }) => (
            <option key={id} value={id}>
              {name}
              {character && ` · ${character}`}
            </option>
          ))}
        </select>
      </Field>
      <Button asks size="small" disabled={!newcomer || !seat} onClick={give}>
        Give them this seat
      </Button>
      {note && <p role="status">{note}</p>}
    </details>
  )
}
