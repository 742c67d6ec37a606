// The table as somebody who sits at it sees it: the people and the chat, the stage with the map, and at most one
// panel. What is open is kept here; everything else is read from the table.
import { Activity, memo, useCallback, useEffect, useMemo, useState } from 'react'
import { GUIDE_ID } from '../../../protocol/index.ts'
import { SharedCardViewer } from '../character/SharedCardViewer.tsx'
import { ShortRest } from '../character/ShortRestMenu.tsx'
import { useCharacter } from '../character/use-character.ts'
import { DiceTray } from '../dice/DiceTray.tsx'
import { EncounterBar } from '../encounter/EncounterBar.tsx'
import { TurnToast } from '../encounter/TurnToast.tsx'
import { ReadAloud } from '../log/ReadAloud.tsx'
import { BattleMap } from '../map/BattleMap.tsx'
import { LastRollToast } from '../sheet/LastRollToast.tsx'
import type { PackFile } from '../sheet/pack-file.ts'
import { FocusContext, type FocusTarget } from '../sheet/types.ts'
import type { TableHandle } from '../table/handle.ts'
import type { SharedCard } from '../table/types.ts'
import { ConnectionLost } from '../ui/ConnectionLost.tsx'
import { LatePanel } from '../ui/LatePanel.tsx'
import { fetchAhead, late, spare } from '../ui/late.tsx'
import { HasLine } from '../ui/Press.tsx'
import { NARROW, useMedia, WIDE } from '../ui/use-media.ts'
import { AwaitedSystem } from './AwaitedSystem.tsx'
import { NarrowNav } from './NarrowNav.tsx'
import { type PanelKey, type PanelProps, panelsFor, type TablePanel } from './panels.tsx'
import { RestartBanner } from './RestartBanner.tsx'
import { Sidebar } from './Sidebar.tsx'
import { TopBar } from './TopBar.tsx'
import './TableScreen.css'

const TableMusicPlayer = late(
  spare(async () => (await import('../music/TableMusicPlayer.tsx')).TableMusicPlayer),
  null,
)

/** In milliseconds. By then the map and the sheet are there. */
const FETCHED_AHEAD_AFTER = 3000

export function TableScreen({
  table,
  onLeave,
  onColor,
}: {
  table: TableHandle
  onLeave: () => void
  onColor: (color: string) => void
}) {
  const character = useCharacter(table)
  const [panel, setPanel] = useState<PanelKey | null>(() =>
    matchMedia(WIDE).matches ? 'sheet' : null,
  )
  const [view, setView] = useState<'map' | 'chat'>('map')
  const [details, setDetails] = useState(false)
  const [focus, setFocus] = useState<FocusTarget | null>(null)
  const [shared, setShared] = useState<SharedCard | null>(null)
  const isGM = table.use(({ me }) => me?.isGM === true)
  const narrow = useMedia(NARROW)
  const online = table.use(({ status }) => status === 'online')
  const guidance = table.use(({ log }) => {
    const last = log.at(-1)
    return last?.type === 'chat' && last.fromId === GUIDE_ID ? last.id : null
  })

  useEffect(() => {
    const timer = setTimeout(() => {
      // After a lost line the server may be a newer one, whose parts don't fit this page.
      const { session, status } = table.state()
      if (session === 1 && status === 'online') fetchAhead()
    }, FETCHED_AHEAD_AFTER)
    return () => clearTimeout(timer)
  }, [table])
  // On a phone the map would hide what the practice table’s guide says to do next.
  useEffect(() => {
    if (guidance) setView('chat')
  }, [guidance])
  const toggle = useCallback((key: PanelKey) => setPanel((open) => (open === key ? null : key)), [])
  const show = useCallback((region: 'map' | 'chat') => {
    setPanel(null)
    setView(region)
  }, [])
  const closePanel = useCallback(() => setPanel(null), [])
  const openCard = useCallback(
    (entry: SharedCard) => {
      const target = entry.fromId === table.state().me?.id ? ownTarget(entry) : null
      if (!target) return setShared(entry)
      setPanel('sheet')
      setFocus(target)
    },
    [table],
  )
  const focused = useMemo(
    () => ({ share: table.shareCard, focus, clearFocus: () => setFocus(null) }),
    [table, focus],
  )

  const panels = panelsFor(isGM)
  const open = panels.find(({ key }) => key === panel)
  return (
    <HasLine value={online}>
      <FocusContext value={focused}>
        <div className="table-screen" data-view={view} data-panel={open?.key}>
          <Sidebar
            table={table}
            rules={character.basePack?.name}
            details={details}
            onDetails={setDetails}
            onView={show}
            onOpenCard={openCard}
          />
          <Stage
            table={table}
            pack={character.pack}
            panel={open?.key ?? null}
            onPanel={toggle}
            onView={show}
            onLeave={onLeave}
          />
          {panels.map((each) => (
            <Beside
              key={each.key}
              panel={each}
              isOpen={each === open}
              table={table}
              character={character}
              onClose={closePanel}
              onColor={onColor}
            />
          ))}
          {narrow && <ConnectionLost />}
          {narrow && (open || view === 'map') && <ReadAloud table={table} />}
          <NarrowNav
            panels={panels}
            isGM={isGM}
            panel={open?.key ?? null}
            view={view}
            onPanel={toggle}
            onView={show}
            onDetails={() => {
              show('chat')
              setDetails(true)
            }}
            onLeave={onLeave}
          />
        </div>
        <ShortRest table={table} sheetState={character} />
        {shared && <SharedCardViewer entry={shared} onClose={() => setShared(null)} />}
      </FocusContext>
    </HasLine>
  )
}

/** A panel’s place beside the map. On a phone it closes whenever somebody looks at the map. */
const Beside = memo(
  function Beside({
    panel: { Panel, waits = false },
    isOpen,
    ...given
  }: PanelProps & { panel: TablePanel; isOpen: boolean }) {
    const narrow = useMedia(NARROW)
    const [wasOpen, setWasOpen] = useState(isOpen)
    if (isOpen && !wasOpen) setWasOpen(true)
    if (!isOpen && !(waits && wasOpen)) return null
    return (
      <div className="table-panel" hidden={!isOpen}>
        <Activity mode={isOpen ? 'visible' : 'hidden'}>
          {narrow && <AwaitedSystem table={given.table} playing={given.character.pack?.name} />}
          <LatePanel>
            <Panel {...given} />
          </LatePanel>
        </Activity>
      </div>
    )
  },
  // Nobody waits for a sheet that isn’t seen to be drawn again.
  (before, now) => !before.isOpen && !now.isOpen,
)

/** Apart from the screen, which is drawn again at every letter typed on the sheet. */
const Stage = memo(function Stage({
  table,
  pack,
  panel,
  onPanel,
  onView,
  onLeave,
}: {
  table: TableHandle
  pack: PackFile | null
  panel: PanelKey | null
  onPanel: (key: PanelKey) => void
  onView: (view: 'map' | 'chat') => void
  onLeave: () => void
}) {
  const narrow = useMedia(NARROW)
  const music = table.use(({ room }) => Boolean(room?.music.now))
  return (
    <main className="stage">
      <TopBar
        table={table}
        panel={panel}
        onPanel={onPanel}
        onChat={() => onView('chat')}
        onLeave={onLeave}
      />
      {!narrow && <ConnectionLost />}
      <AwaitedSystem table={table} playing={pack?.name} />
      <RestartBanner
        table={table}
        onOpenSettings={() => {
          if (panel !== 'settings') onPanel('settings')
        }}
      />
      <EncounterBar table={table} pack={pack} />
      <TurnToast table={table} />
      <LatePanel>
        <BattleMap table={table} />
      </LatePanel>
      {/* The chat is out of sight there. */}
      {narrow && <LastRollToast table={table} />}
      <DiceTray table={table} />
      {music && <TableMusicPlayer table={table} />}
    </main>
  )
})

/** Where a card leads on its owner's sheet; a catalog's card leads nowhere there. */
function ownTarget({ card }: SharedCard): FocusTarget | null {
  const { kind, list, index, set, key } = card
  if (kind === 'row' && list !== undefined && typeof index === 'number') {
    return { kind, list, index }
  }
  if (kind === 'feature' && set !== undefined && key !== undefined) return { kind, set, key }
  return null
}
