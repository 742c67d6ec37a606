import type { ComponentProps } from 'react'
import './Tick.css'

type TickProps = Omit<ComponentProps<'input'>, 'className' | 'type' | 'onChange'> & {
  checked: boolean
  onChange: (checked: boolean) => void
}

/** A box to tick, inside a label that says what for. */
export function Tick({ onChange, ...rest }: TickProps) {
  return (
    <input
      {...rest}
      type="checkbox"
      className="tick"
      onChange={({ target }) => onChange(target.checked)}
    />
  )
}

/** A box whose words stand elsewhere. On phones it is as large as a finger, though it doesn't look it. */
export function LoneTick(props: TickProps & { 'aria-label': string }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the box is the control, and has a name of its own
    <label className="tick-reach">
      <Tick {...props} />
    </label>
  )
}
