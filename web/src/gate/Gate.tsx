// Where everybody comes in: who you are, and which game.
import { useState } from 'react'
import { type Profile, seatColours } from '../stored/profile.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { Field } from '../ui/Field.tsx'
import { Wordmark } from '../ui/Wordmark.tsx'

/** Stores the profile with these fields over it, and joins. */
export type SitDown = (fields: Partial<Profile>) => void

export function Gate({
  profile,
  table,
  notice,
  onSitDown,
}: {
  profile: Profile
  table: TableHandle
  notice?: string
  onSitDown: SitDown
}) {
  const [name, setName] = useState(profile.name)
  const [room, setRoom] = useState(profile.room)
  const [color, setColor] = useState(profile.color)
  const connecting = table.use(({ status }) => status === 'connecting')
  const error = table.use((state) => state.error)
  return (
    <main className="notice-card">
      <h1>
        <Wordmark />
      </h1>
      {notice && <p role="status">{notice}</p>}
      <form
        onSubmit={(event) => {
          event.preventDefault()
          if (name.trim()) onSitDown({ name: name.trim(), room, color })
        }}
      >
        <Field label="Your name">
          <input
            className="input"
            maxLength={32}
            placeholder="Thorin"
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </Field>
        <Field label="Table">
          <input className="input" value={room} onChange={(event) => setRoom(event.target.value)} />
        </Field>
        {seatColours.map((each) => (
          <Button
            key={each}
            size="icon"
            style={{ background: each }}
            aria-label={`Colour ${each}`}
            aria-pressed={each === color}
            onClick={() => setColor(each)}
          />
        ))}
        <Button type="submit" look="main" disabled={connecting}>
          {connecting ? 'Finding the game…' : 'Take a seat'}
        </Button>
        {error && <p role="alert">{error}</p>}
      </form>
    </main>
  )
}
