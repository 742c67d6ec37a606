import { useId, useState } from 'react'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import { PanelTitle } from '../ui/PanelTitle.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { Tabs } from '../ui/Tabs.tsx'
import { useNote } from '../ui/use-note.ts'
import { ExperienceTab } from './ExperienceTab.tsx'
import { PotTab } from './PotTab.tsx'
import { ShopTab } from './ShopTab.tsx'
import './PartyPotPanel.css'

const POT = { key: 'pot', name: 'The Pot', Tab: PotTab }
const SHOP = { key: 'shop', name: 'Shop', Tab: ShopTab }
const EXPERIENCE = { key: 'experience', name: 'Experience', Tab: ExperienceTab }

/** What the party holds together, the GM's shop, and what a fight taught everybody. */
export function PartyPotPanel({
  table,
  pack,
  onClose,
}: {
  table: TableHandle
  pack: PackFile | null
  onClose: () => void
}) {
  const isGM = table.use(({ me }) => me?.isGM === true)
  const shopOpen = table.use(({ pot }) => pot.shop.open)
  const [chosen, setChosen] = useState('pot')
  const { note, say } = useNote()
  const panel = useId()

  const tabs = [POT, ...(isGM || shopOpen ? [SHOP] : []), ...(isGM ? [EXPERIENCE] : [])]
  // The shop may close while somebody looks at its shelves.
  const open = tabs.find(({ key }) => key === chosen) ?? POT
  return (
    <SidePanel
      label="The party"
      head={<PanelTitle title="The party" />}
      closeLabel="Close"
      onClose={onClose}
      tabs={
        <Tabs
          label="The party"
          tabs={tabs}
          selected={open.key}
          panel={panel}
          onSelect={setChosen}
        />
      }
      tab={tabs.indexOf(open)}
    >
      <div id={panel} role="tabpanel" aria-label={open.name}>
        <open.Tab table={table} pack={pack} isGM={isGM} say={say} />
      </div>
      <p className="pot-note" role="status">
        {note}
      </p>
    </SidePanel>
  )
}
