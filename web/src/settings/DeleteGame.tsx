import { useState } from 'react'
import { refused } from '../../../protocol/index.ts'
import { forgetGame } from '../stored/recent-games.ts'
import type { TableHandle } from '../table/handle.ts'
import { updateProfile } from '../table/profile.ts'
import { Button } from '../ui/Button.tsx'
import { Field } from '../ui/Field.tsx'
import { AskForm } from '../ui/Press.tsx'

/** The end of a game. Its host has to type what is about to go. */
export function DeleteGame({ table }: { table: TableHandle }) {
  const id = table.use(({ room, roomId }) => room?.id ?? roomId)
  const name = table.use(({ room }) => room?.name || id)
  const [open, setOpen] = useState(false)
  const [typed, setTyped] = useState('')
  const [problem, setProblem] = useState('')
  if (!open) {
    return (
      <section>
        <Button look="remove" size="small" onClick={() => setOpen(true)}>
          Delete this game…
        </Button>
      </section>
    )
  }

  async function remove() {
    const answer = await table.deleteTable(typed)
    if (refused(answer)) return setProblem(answer.error)
    // Or the next page would sit down there again, and so make it anew.
    updateProfile({ autoJoin: false })
    forgetGame(id)
    window.location.assign('/')
  }
  return (
    <section>
      <AskForm className="delete-game" onSubmit={remove}>
        <p>
          This deletes <b>{name}</b> for good — the characters, the maps, the log, all of it — and
          everyone at the table is sent back to the list. It frees one of your saved-game slots.{' '}
          <b>Save a copy first</b> if you might want it back.
        </p>
        <Field label="Type the game’s name to delete it" problem={problem}>
          <input
            className="input"
            placeholder={name}
            autoComplete="off"
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
        </Field>
        <div className="sidebar-line">
          <Button type="submit" look="danger" size="small" disabled={typed.trim() !== name.trim()}>
            Delete it for good
          </Button>
          <Button look="quiet" size="small" onClick={() => setOpen(false)}>
            Keep it
          </Button>
        </div>
      </AskForm>
    </section>
  )
}
