import { type ReactNode, useId } from 'react'
import './Slider.css'

/** A share between nothing and all of it. */
export function Slider({
  label,
  hint,
  value,
  disabled,
  onChange,
}: {
  label: ReactNode
  hint?: ReactNode
  /** 0 to 1. */
  value: number
  disabled?: boolean
  onChange: (value: number) => void
}) {
  const id = useId()
  return (
    <div className="slider">
      <label htmlFor={id}>{label}</label>
      <input
        id={id}
        type="range"
        min={0}
        max={1}
        step={0.05}
        aria-describedby={hint ? `${id}-hint` : undefined}
        value={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
      {hint && <small id={`${id}-hint`}>{hint}</small>}
    </div>
  )
}
