import { LastRollToast } from '../../sheet/LastRollToast.tsx'
import type { TableHandle } from '../../table/handle.ts'
import './PanelFoot.css'

/** What became of the last press: the roll, or the word of the table. On a phone the panel lies over the chat. */
export function PanelFoot({
  table,
  problem,
  done,
}: {
  table: TableHandle
  problem: string
  done: string
}) {
  return (
    <div className="encounter-foot">
      {problem && <p role="alert">{problem}</p>}
      <p role="status">{done}</p>
      <LastRollToast table={table} between="Your monsters’ rolls show here." />
    </div>
  )
}
