import { memo } from 'react'
import { ChatComposer } from '../dice/ChatComposer.tsx'
import { WordsUnderWay } from '../dice/WordsUnderWay.tsx'
import { ChatHistoryButton } from '../log/ChatHistoryButton.tsx'
import { LogView } from '../log/LogView.tsx'
import type { TableHandle } from '../table/handle.ts'
import type { SharedCard } from '../table/types.ts'
import { Avatar } from '../ui/Avatar.tsx'
import { Button } from '../ui/Button.tsx'
import { LatePanel } from '../ui/LatePanel.tsx'
import { late, soon } from '../ui/late.tsx'
import { NARROW, useMedia } from '../ui/use-media.ts'
import { Wordmark } from '../ui/Wordmark.tsx'
import { PlayerRow } from './PlayerRow.tsx'
import { GameSystemsSection } from './sidebar/GameSystemsSection.tsx'
import { InviteSection } from './sidebar/InviteSection.tsx'
import { SeatCodeSection } from './sidebar/SeatCodeSection.tsx'
import './Sidebar.css'

const TableSettings = late(
  soon(async () => (await import('../settings/TableSettings.tsx')).TableSettings),
)

const HEADS = 3

export const Sidebar = memo(function Sidebar({
  table,
  rules,
  details,
  onDetails,
  onView,
  onOpenCard,
}: {
  table: TableHandle
  /** What the game system is called; not before it has come. */
  rules: string | undefined
  details: boolean
  onDetails: (open: boolean) => void
  onView: (view: 'map' | 'chat') => void
  onOpenCard: (entry: SharedCard) => void
}) {
  const narrow = useMedia(NARROW)
  const players = table.use((state) => state.players)
  const earlier = table.use(({ history }) => history.length)
  const here = players.filter(({ online }) => online)
  return (
    <aside className="sidebar" aria-label="Table details">
      <header className="sidebar-head">
        <Wordmark />
        <button
          type="button"
          className="sidebar-people"
          aria-expanded={details}
          onClick={() => onDetails(!details)}
        >
          <span className="sidebar-heads">
            {here.slice(0, HEADS).map(({ id, name, color }) => (
              <Avatar key={id} name={name} color={color} size={22} />
            ))}
          </span>
          At the table <b>{here.length}</b>
          <span aria-hidden="true">{details ? '▴' : '▾'}</span>
        </button>
        {narrow && (
          <Button
            look="quiet"
            size="icon"
            aria-label="Back to the map"
            onClick={() => onView('map')}
          >
            ✕
          </Button>
        )}
      </header>
      {details && <Details table={table} rules={rules} />}
      <div className="sidebar-chat">
        <ChatHistoryButton count={earlier} onShow={table.showHistory} />
        <LogView table={table} onOpenCard={onOpenCard} />
        <WordsUnderWay table={table} />
        <ChatComposer table={table} />
      </div>
    </aside>
  )
})

function Details({ table, rules }: { table: TableHandle; rules: string | undefined }) {
  const players = table.use((state) => state.players)
  const me = table.use((state) => state.me)
  const hasPassword = table.use(({ room }) => room?.hasPassword === true)
  const systemId = table.use(({ room }) => room?.systemId ?? null)
  const tableId = table.use(({ room, roomId }) => room?.id ?? roomId)
  return (
    <div className="sidebar-details">
      <ul aria-label="Players">
        {players.map((player) => (
          <PlayerRow
            key={player.id}
            player={player}
            mine={player.id === me?.id}
            forGM={me?.isGM === true}
            table={table}
          />
        ))}
      </ul>
      {me?.isGM && (
        <LatePanel>
          <TableSettings table={table} rules={rules} />
        </LatePanel>
      )}
      <SeatCodeSection tableId={tableId} />
      {me?.isGM && (
        <>
          <InviteSection hasPassword={hasPassword} />
          <GameSystemsSection activeId={systemId} />
        </>
      )}
    </div>
  )
}
