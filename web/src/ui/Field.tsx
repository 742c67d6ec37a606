import type { ReactNode } from 'react'
import './Field.css'

/** A labelled input, with a hint under it and what is wrong with it. The input itself carries `className="input"`. */
export function Field({
  label,
  hint,
  problem,
  children,
}: {
  label: ReactNode
  hint?: ReactNode
  problem?: string | undefined
  children: ReactNode
}) {
  return (
    <div className="field">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children */}
      <label>
        <span>{label}</span>
        {children}
      </label>
      {hint && <small>{hint}</small>}
      {problem && <span role="alert">{problem}</span>}
    </div>
  )
}
