import { LastRollToast } from '../../sheet/LastRollToast.tsx'
import type { TableHandle } from '../../table/handle.ts'
import type { Said } from '../use-report.ts'
import './PanelFoot.css'

/** What became of the last press: the roll, or the word of the table. On a phone the panel lies over the chat. */
export function PanelFoot({ table, said }: { table: TableHandle; said: Said | null }) {
  return (
    <div className="encounter-foot">
      {said?.refused && <p role="alert">{said.text}</p>}
      <p role="status">{!said?.refused && said?.text}</p>
      <LastRollToast table={table} between="Your monsters’ rolls show here." />
    </div>
  )
}
