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
  onChange,
}: {
  label: ReactNode
  note?: ReactNode
  title?: string
  checked: boolean
  /** It stands for several, and some of them are ticked. */
  partly?: boolean
  disabled?: boolean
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
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
      />
      <label htmlFor={id}>{label}</label>
      {note && <small id={`${id}-note`}>{note}</small>}
    </div>
  )
}
