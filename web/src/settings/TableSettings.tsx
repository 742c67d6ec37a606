import { useCallback, useState } from 'react'
import type { RoomChanges } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { kept } from '../table/kept.ts'
import type { TableState } from '../table/types.ts'
import { Button } from '../ui/Button.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { useNote } from '../ui/use-note.ts'
import { changedSettings, type LiveSettings, liveSettings } from './changed-settings.ts'
import { DeleteGame } from './DeleteGame.tsx'
import { ModerationPanel } from './ModerationPanel.tsx'
import { RulesEditorLink } from './RulesEditorLink.tsx'
import { type TableOptions, TableOptionsForm } from './TableOptionsForm.tsx'
import { type GameSystem, useGameSystems } from './use-game-systems.ts'
import { useMembership } from './use-membership.ts'
import { useSeats } from './use-seats.ts'
import './TableSettings.css'

const SAVED_FOR_MS = 3000

const settingsOf = kept(({ room }: TableState) => room && liveSettings(room))

/** What a GM sees of the table at the side: its settings, its people, and its end. */
export function TableSettings({
  table,
  rules,
}: {
  table: TableHandle
  /** What the game system is called; not before it has come. */
  rules: string | undefined
}) {
  const settings = table.use(settingsOf)
  const isHost = table.use(({ me }) => me?.isGM === true && !me.coGM)
  return (
    <>
      {settings && <Settings table={table} settings={settings} rules={rules} />}
      <ModerationPanel table={table} />
      {isHost && <DeleteGame table={table} />}
    </>
  )
}

/** Most of it takes effect as it is chosen; the name and the password wait for their buttons, or for Enter. */
function Settings({
  table,
  settings,
  rules,
}: {
  table: TableHandle
  settings: LiveSettings
  rules: string | undefined
}) {
  const systems = useGameSystems() ?? []
  const membership = useMembership()
  const roomName = table.use(({ room }) => room?.name ?? '')
  const hasPassword = table.use(({ room }) => room?.hasPassword === true)
  // Another one than the table’s own, for as long as that doesn’t load.
  const playedId = table.use(({ room }) => room?.systemId ?? '')
  const { busy, ask } = useAsked()
  const { note, say } = useNote(SAVED_FOR_MS)
  const [name, setName] = useState(roomName)
  const [nameBefore, setNameBefore] = useState(roomName)
  const [password, setPassword] = useState('')
  if (roomName !== nameBefore) {
    setNameBefore(roomName)
    setName(roomName)
  }

  const saveAlone = (changes: RoomChanges) => {
    const asked = ask(() => table.updateRoom(changes))
    return say(asked, 'Saved.')
  }
  // The form stays open meanwhile, since its box may still be typed in.
  const saveTyped = useCallback(
    (changes: RoomChanges) => say(table.updateRoom(changes), 'Saved.'),
    [table, say],
  )
  const saveSeats = useCallback(
    (maxPlayers: number | null) => saveTyped({ maxPlayers }),
    [saveTyped],
  )
  const { seats, type, leave } = useSeats(settings.maxPlayers, saveSeats)

  const change = (next: TableOptions) => {
    setName(next.name)
    setPassword(next.password)
    if (next.maxPlayers !== seats) type(next.maxPlayers)
    const changes = changedSettings(settings, { ...next, maxPlayers: settings.maxPlayers })
    if (Object.keys(changes).length > 0) saveAlone(changes)
  }
  const newName = name.trim()
  const isRenamed = newName !== '' && newName !== roomName
  const rename = () => saveTyped({ name: newName })
  const lock = async () => {
    if (await saveTyped({ password })) setPassword('')
  }
  return (
    <section className="table-settings">
      <h2 className="label">This table</h2>
      <TableOptionsForm
        mode="live"
        value={{ ...settings, maxPlayers: seats, name, password }}
        systems={withPlayed(systems, playedId, rules)}
        {...membership}
        busy={busy}
        onChange={change}
        onEnter={(typed) => {
          if (typed === 'name' && isRenamed) rename()
          if (typed === 'password' && password) lock()
        }}
        onSeatsLeft={leave}
      />
      <div className="sidebar-line">
        <Button size="small" asks off={busy} disabled={!isRenamed} onClick={rename}>
          Rename
        </Button>
        <Button
          size="small"
          asks
          off={busy}
          disabled={password === '' && !hasPassword}
          // The second click of a double one would take away the password that the first has set.
          onClick={({ detail }) => detail < 2 && lock()}
        >
          {password ? 'Set password' : hasPassword ? 'Remove password' : 'No password'}
        </Button>
      </div>
      {note && <p role="status">{note}</p>}
      <RulesEditorLink systemId={settings.systemId} systems={systems} />
    </section>
  )
}

/** To whoever came by a code, the service lists its own game systems, and the one that is played may be its GM's. */
function withPlayed(systems: readonly GameSystem[], id: string, name = '') {
  if (!name || systems.length === 0 || systems.some((system) => system.id === id)) return systems
  return [...systems, { id, name, version: '', source: 'elsewhere' }]
}
