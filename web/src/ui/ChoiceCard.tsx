import { type ReactNode, useId } from 'react'
import './ChoiceCard.css'

const ignore = () => {}

/** One of several things worth comparing. Those with the same `group` are one choice. */
export function ChoiceCard({
  group,
  name,
  chosen,
  icon,
  onChoose,
  children,
}: {
  group: string
  /** What it is called when it is read out; the rest of the card describes it. */
  name: string
  chosen: boolean
  /** Lights up in place of the mark. */
  icon?: ReactNode
  onChoose: () => void
  children: ReactNode
}) {
  const id = useId()
  return (
    <label className="choice-card" data-icon={icon ? '' : undefined}>
      {/* Every press counts, also on what is chosen already. */}
      <input
        type="radio"
        name={group}
        aria-label={name}
        aria-describedby={id}
        checked={chosen}
        onChange={ignore}
        onClick={onChoose}
      />
      {icon}
      <div id={id}>{children}</div>
    </label>
  )
}
