import { useEffect, useMemo, useState } from 'react'
import { type PartyEntry, refused, type SeatId } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { partyLayout } from '../sheet/party-layout.ts'
import type { TableHandle } from '../table/handle.ts'
import { latestOnly } from '../table/latest-only.ts'
import { PanelTitle } from '../ui/PanelTitle.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { PartyCard } from './PartyCard.tsx'
import { PlayerSheetView } from './PlayerSheetView.tsx'
import './PartySheets.css'

interface Props {
  table: TableHandle
  onClose: () => void
}

/** Every character at the table, with the numbers a GM watches and the whole sheet behind them. */
export function PartySheets({ pack, ...props }: Props & { pack: PackFile | null }) {
  const isWhole = useParty(props.table)
  // They come one by one, and those who have made nothing may come first.
  const hasSome = props.table.use(({ party }) => party.some(hasMade))
  if (!pack || !(hasSome || isWhole)) {
    return (
      <Frame onClose={props.onClose}>
        <p className="hint" role="status">
          Loading the party…
        </p>
      </Frame>
    )
  }
  return <Sheets pack={pack} {...props} />
}

const hasMade = ({ character, isBlank }: PartyEntry) => character !== null && !isBlank

/**
 * Keeps everybody's sheets as they are now. Changes of a character come by themselves. Answers whether everybody has
 * come.
 */
function useParty(table: TableHandle): boolean {
  const [isWhole, setWhole] = useState(false)
  const players = table.use((state) => state.players)
  const systemId = table.use(({ room }) => room?.systemId)
  const [load] = useState(() => {
    const latest = latestOnly(async () => {
      const answer = await table.loadParty()
      if (!refused(answer)) setWhole(true)
      else if (table.state().status === 'online') latest()
    }, 1000)
    return latest
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: other players or rules make another party
  useEffect(() => {
    load()
    return load.stop
  }, [load, players, systemId])
  return isWhole
}

function Frame({
  facts,
  onClose,
  children,
}: {
  facts?: string
  onClose: () => void
  children: React.ReactNode
}) {
  return (
    <SidePanel
      label="Party sheets"
      head={<PanelTitle title="Party" facts={facts} />}
      closeLabel="Close party view"
      onClose={onClose}
    >
      {children}
    </SidePanel>
  )
}

function Sheets({ table, pack, onClose }: Props & { pack: PackFile }) {
  const party = table.use((state) => state.party)
  const layout = useMemo(() => partyLayout(pack), [pack])
  const [opened, setOpened] = useState<SeatId | null>(null)
  if (opened !== null) {
    return (
      <PlayerSheetView
        key={opened}
        table={table}
        pack={pack}
        seatId={opened}
        onBack={() => setOpened(null)}
        onClose={onClose}
      />
    )
  }
  const made = party.filter(hasMade)
  const making = party.filter((entry) => !hasMade(entry) && !entry.isGM)
  return (
    <Frame
      facts={`${made.length} ${made.length === 1 ? 'character' : 'characters'} · ${pack.name}`}
      onClose={onClose}
    >
      {made.length === 0 && (
        <p className="hint">
          Nobody has made a character yet. They’ll appear here as soon as they do.
        </p>
      )}
      <ul className="party-cards">
        {made.map((entry) => (
          <PartyCard
            key={entry.seatId}
            table={table}
            entry={entry}
            pack={pack}
            layout={layout}
            onOpen={setOpened}
          />
        ))}
      </ul>
      {making.length > 0 && (
        <p className="hint">
          Still making a character: {making.map(({ player }) => player).join(', ')}
        </p>
      )}
    </Frame>
  )
}
