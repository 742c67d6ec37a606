import { memo, useEffect, useRef } from 'react'
import type { StairDirection, StairView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import type { Report } from '../table/use-report.ts'
import { useUnderWay } from '../ui/use-under-way.ts'
import { standsAt, variables } from './variables.ts'

const WAYS: Record<StairDirection, string> = { up: 'up', down: 'down', across: 'through' }
const TURNS: Record<StairDirection, string | undefined> = {
  up: undefined,
  down: 'matrix(1 0 0 -1 0 24)',
  across: 'rotate(-90 12 12) translate(1.2 1.2) scale(.9)',
}
/** How long a click waits to become a double click: the first would take the party away from under the second. */
const SECOND_CLICK_MS = 300

export const StairButton = memo(function StairButton({
  stair,
  table,
  isGM,
  report,
}: {
  stair: StairView
  table: TableHandle
  isGM: boolean
  report: Report
}) {
  const { id, label, direction } = stair
  const waiting = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(waiting.current), [])
  /** The tap that places a staircase ends on it, and would take the party away at once. */
  const begun = useRef(false)
  const [, attempt] = useUnderWay()
  const go = () => attempt(() => report(table.gm('map:stair:use', { id })))
  const remove = () => {
    clearTimeout(waiting.current)
    if (window.confirm(`Remove "${label}"?`)) table.removeStair(id)
  }
  const way = direction === 'across' ? '' : ` (${direction})`
  const title = isGM ? `${label} — click to take the party ${WAYS[direction]}` : label + way
  return (
    <button
      type="button"
      className="map-stairs map-piece"
      style={variables(standsAt(stair))}
      title={title}
      aria-label={title}
      aria-disabled={!isGM}
      {...(isGM && {
        onPointerDown: (event) => {
          event.stopPropagation()
          begun.current = true
        },
        onClick: ({ detail }) => {
          clearTimeout(waiting.current)
          if (detail === 0) go()
          else if (detail === 1 && begun.current) waiting.current = setTimeout(go, SECOND_CLICK_MS)
        },
        onDoubleClick: remove,
        onKeyDown: ({ key }) => {
          if (key === 'Delete') remove()
        },
      })}
    >
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M3 20.5h4.5V16H12v-4.5h4.5V7H21" transform={TURNS[direction]} />
      </svg>
      <span>{label}</span>
    </button>
  )
})
