import './Bar.css'

/** How much of a whole there is. `state` colours it when there is little left, too much, or all that was wanted. */
export function Bar({
  value,
  max,
  label,
  state,
}: {
  value: number
  max: number
  /** Only where the numbers beside it don't say it already. */
  label?: string
  state?: 'low' | 'over' | 'full' | undefined
}) {
  const percent = Math.min(100, Math.max(0, (value / max) * 100))
  const spoken = label
    ? { role: 'progressbar', 'aria-label': label, 'aria-valuenow': Math.round(percent) }
    : { 'aria-hidden': true }
  return (
    <span className="bar" data-state={state} {...spoken}>
      <span style={{ width: `${percent}%` }} />
    </span>
  )
}
