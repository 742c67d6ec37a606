import type { ReactNode } from 'react'
import './ChoiceCard.css'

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
      <input type="radio" name={group} checked={chosen} onChange={onChoose} />
      {icon}
      <div>{children}</div>
    </label>
  )
}
