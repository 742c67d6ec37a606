import { useEffect, useRef } from 'react'
import { ThemeToggle } from '../settings/ThemeToggle.tsx'
import type { TableHandle } from '../table/handle.ts'
import { Avatar } from '../ui/Avatar.tsx'
import { Button } from '../ui/Button.tsx'
import { NARROW, useMedia } from '../ui/use-media.ts'
import { type PanelKey, panelsFor } from './panels.tsx'
import { StatusPill } from './StatusPill.tsx'
import './TopBar.css'

export function TopBar({
  table,
  panel,
  onPanel,
  onChat,
  onLeave,
}: {
  table: TableHandle
  panel: PanelKey | null
  onPanel: (key: PanelKey) => void
  onChat: () => void
  onLeave: () => void
}) {
  const narrow = useMedia(NARROW)
  const status = table.use((state) => state.status)
  const id = table.use(({ room, roomId }) => room?.id ?? roomId)
  const name = table.use(({ room }) => room?.name || room?.id)
  const locked = table.use(({ room }) => room?.hasPassword)
  const isGM = table.use(({ me }) => me?.isGM === true)
  const title = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    // The gate took the focus with it; without a place the next Tab would lead anywhere.
    if (document.activeElement === document.body) title.current?.focus({ preventScroll: true })
  }, [])
  return (
    <header className="topbar">
      {narrow && <People table={table} onClick={onChat} />}
      <div className="topbar-title">
        <span className="label">Game</span>
        <h1 ref={title} className="name" title={id} tabIndex={-1}>
          <span>{name ?? id}</span>
          {locked && (
            <span role="img" title="This table has a password" aria-label="Password protected">
              🔒
            </span>
          )}
        </h1>
      </div>
      <StatusPill status={status} />
      {!narrow && (
        <nav aria-label="Panels">
          {panelsFor(isGM).map(({ key, name }) =>
            name ? (
              <Button
                key={key}
                look="quiet"
                aria-pressed={panel === key}
                onClick={() => onPanel(key)}
              >
                {name}
              </Button>
            ) : null,
          )}
          <span className="topbar-rule" />
          <ThemeToggle />
          <Button
            look="quiet"
            size="icon"
            aria-label="Settings"
            title="Settings: frame rate, effects, theme"
            aria-pressed={panel === 'settings'}
            onClick={() => onPanel('settings')}
          >
            ⚙
          </Button>
          <Button look="quiet" onClick={onLeave}>
            Leave
          </Button>
        </nav>
      )}
    </header>
  )
}

const SHOWN = 3

function People({ table, onClick }: { table: TableHandle; onClick: () => void }) {
  const players = table.use((state) => state.players)
  return (
    <button
      type="button"
      className="topbar-people"
      aria-label="Show the chat and players"
      onClick={onClick}
    >
      {players.slice(0, SHOWN).map(({ id, name, color, online }) => (
        <Avatar key={id} name={name} color={color} size={24} dim={!online} />
      ))}
    </button>
  )
}
