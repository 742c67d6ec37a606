import type { OwnCharacter } from '../character/use-character.ts'
import type { TableHandle } from '../table/handle.ts'
import { PanelTitle } from '../ui/PanelTitle.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { BackupSection } from './BackupSection.tsx'
import { LabelEditor } from './LabelEditor.tsx'
import { MusicControls } from './MusicControls.tsx'
import { RestControls } from './RestControls.tsx'
import './GmScreenPanel.css'

/** What a GM sets for the whole table, beside the fight and the map. */
export function GmScreenPanel({
  table,
  character,
  onClose,
}: {
  table: TableHandle
  character: Pick<OwnCharacter, 'basePack'>
  onClose: () => void
}) {
  return (
    <SidePanel
      label="GM Screen"
      head={<PanelTitle title="GM Screen" />}
      closeLabel="Close GM screen"
      onClose={onClose}
    >
      <LabelEditor table={table} pack={character.basePack} />
      <BackupSection table={table} />
      <MusicControls table={table} />
      <RestControls table={table} />
    </SidePanel>
  )
}
