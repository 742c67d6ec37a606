import { memo } from 'react'
import { refuse, type WallView } from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Press } from '../../ui/Press.tsx'
import { standsAt, variables } from '../variables.ts'
import { useHold } from './use-hold.ts'

const LOOKS = {
  locked: { sign: '🔒', title: 'Locked — click to try the lock' },
  open: { sign: '▫', title: 'Open — click to close' },
  closed: { sign: '▪', title: 'Closed — click to open' },
}

/** What the lock answers counts as a refusal when it holds. */
async function tryLock(table: TableHandle, id: string): Promise<object> {
  const answer = await table.pickLock(id)
  return 'picked' in answer && !answer.picked ? refuse('It doesn’t budge.') : answer
}

export const DoorHandle = memo(function DoorHandle({
  door: { id, x1, y1, x2, y2, open, locked },
  table,
  isGM,
  report,
}: {
  door: WallView
  table: TableHandle
  isGM: boolean
  report: Report
}) {
  const state = locked ? 'locked' : open ? 'open' : 'closed'
  const { sign, title } = LOOKS[state]
  const turnKey = () => table.setLock(id, !locked)
  const hold = useHold(turnKey)
  return (
    <Press
      asks
      className="map-door map-piece"
      data-state={state}
      style={variables(standsAt({ x: (x1 + x2) / 2, y: (y1 + y2) / 2 }))}
      title={title}
      aria-label={title}
      onPointerDown={(event) => {
        // Most walls begin beside a door, and Chromium takes a finger there for one on it.
        const { clientX, clientY, currentTarget } = event
        const isBeside = document.elementFromPoint(clientX, clientY) !== currentTarget
        if (isBeside && currentTarget.closest('[data-building]')) return
        event.stopPropagation()
        if (isGM) hold.begin(event)
      }}
      onPointerMove={hold.move}
      onPointerUp={hold.end}
      onPointerCancel={hold.end}
      onClick={({ detail }) => {
        if (detail > 0 && hold.wasHeld()) return
        return report(locked ? tryLock(table, id) : table.setDoor(id, !open))
      }}
      onContextMenu={(event) => {
        if (!isGM) return
        event.preventDefault()
        hold.end()
        if (!hold.wasHeld()) turnKey()
      }}
    >
      {sign}
    </Press>
  )
})
