import { type ReactNode, useId } from 'react'
import './CheckBox.css'

/** A box to tick, with small print under its words. */
export function CheckBox({
  label,
  note,
  title,
  checked,
  partly = false,
  disabled,
  problem,
  onChange,
}: {
  label: ReactNode
  note?: ReactNode
  title?: string
  checked: boolean
  /** It stands for several, and some of them are ticked. */
  partly?: boolean
  disabled?: boolean
  problem?: string | undefined
  onChange: (checked: boolean) => void
}) {
  const id = useId()
  return (
    <div className="check-box" title={title}>
      <input
        id={id}
        ref={(box) => {
          if (box) box.indeterminate = partly && !checked
        }}
        type="checkbox"
        aria-describedby={note ? `${id}-note` : undefined}
        aria-invalid={problem ? true : undefined}
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      <label htmlFor={id}>
        <span>{label}</span>
      </label>
      {note && <small id={`${id}-note`}>{note}</small>}
      {problem && <small role="alert">{problem}</small>}
    </div>
  )
}
