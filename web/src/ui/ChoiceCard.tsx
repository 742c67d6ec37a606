import type { ReactNode } from 'react'
import './ChoiceCard.css'

const ignore = () => {}

/** One of several things worth comparing. Those with the same `group` are one choice. */
export function ChoiceCard({
  group,
  chosen,
  icon,
  onChoose,
  children,
}: {
  group: string
  chosen: boolean
  /** Lights up in place of the mark. */
  icon?: ReactNode
  onChoose: () => void
  children: ReactNode
}) {
  return (
    <label className="choice-card" data-icon={icon ? '' : undefined}>
      {/* Every press counts, also on what is chosen already. */}
      <input type="radio" name={group} checked={chosen} onChange={ignore} onClick={onChoose} />
      {icon}
      <div>{children}</div>
    </label>
  )
}
