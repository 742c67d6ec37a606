// What can stand beside the map. The top bar, the bottom bar and the "More" menu offer what is listed here. A panel
// that only some people open is `late`, so that nobody waits for it at the start.
import type { ComponentType } from 'react'
import { CharacterSheetPanel } from '../character/CharacterSheetPanel.tsx'
import type { OwnCharacter } from '../character/use-character.ts'
import { SettingsPanel } from '../settings/SettingsPanel.tsx'
import type { TableHandle } from '../table/handle.ts'
import { late, soon } from '../ui/late.tsx'

export interface PanelProps {
  table: TableHandle
  character: OwnCharacter
  onClose: () => void
  onColor: (color: string) => void
}

export interface TablePanel {
  key: PanelKey
  /** On its button in the top bar; settings have a button of their own. */
  name?: string
  /** Its entry in the "More" menu of narrow screens, unless the bottom bar holds it. */
  more?: string
  /** Its icon in the bottom bar of narrow screens. */
  icon?: string
  gmOnly?: boolean
  /** What is chosen or half made in it waits there while it is closed. The others start anew each time. */
  waits?: boolean
  Panel: ComponentType<PanelProps>
}

export type PanelKey = 'gm' | 'encounter' | 'party' | 'pot' | 'sheet' | 'settings'

function Settings({ table, onClose, onColor }: PanelProps) {
  const color = table.use(({ me }) => me?.color ?? '')
  return <SettingsPanel color={color} onColor={onColor} onClose={onClose} />
}

function OwnSheet({ table, character, onClose }: PanelProps) {
  return <CharacterSheetPanel table={table} sheetState={character} onClose={onClose} />
}

const GmScreenPanel = late(
  soon(async () => (await import('../gm/GmScreenPanel.tsx')).GmScreenPanel),
)
const EncounterPanel = late(
  soon(async () => (await import('../encounter/gm/EncounterPanel.tsx')).EncounterPanel),
)
const PartySheets = late(soon(async () => (await import('../party/PartySheets.tsx')).PartySheets))
const PartyPotPanel = late(
  soon(async () => (await import('../pot/PartyPotPanel.tsx')).PartyPotPanel),
)

function Encounter({ table, character, onClose }: PanelProps) {
  return <EncounterPanel table={table} pack={character.pack} onClose={onClose} />
}

function Sheets({ table, character, onClose }: PanelProps) {
  return <PartySheets table={table} pack={character.pack} onClose={onClose} />
}

function Pot({ table, character, onClose }: PanelProps) {
  return <PartyPotPanel table={table} pack={character.pack} onClose={onClose} />
}

/** In the order of their buttons. */
const PANELS: readonly TablePanel[] = [
  { key: 'gm', name: 'GM', more: '🎲 GM tools', gmOnly: true, Panel: GmScreenPanel },
  {
    key: 'encounter',
    name: 'Encounter',
    more: '⚔️ Encounter',
    gmOnly: true,
    waits: true,
    Panel: Encounter,
  },
  { key: 'party', name: 'Sheets', more: '📜 Party sheets', gmOnly: true, Panel: Sheets },
  { key: 'pot', name: 'Party', icon: '👥', Panel: Pot },
  { key: 'sheet', name: 'Character', icon: '🧙', waits: true, Panel: OwnSheet },
  { key: 'settings', more: '⚙️ Settings', Panel: Settings },
]

export const panelsFor = (isGM: boolean): readonly TablePanel[] =>
  PANELS.filter(({ gmOnly }) => isGM || !gmOnly)
