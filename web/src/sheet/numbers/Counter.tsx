/*
 * Shows a number that can be stepped or typed between min and max, with a bar below it when the
 * maximum is real and at least 2.
 */
import { PlusMinus } from '../../ui/PlusMinus.tsx'
import { NumberInput } from '../fields/NumberInput.tsx'
import { Bar } from './Bar.tsx'
import './Counter.css'

/** From here on a maximum only says that there is none. */
export const NO_MAXIMUM = 999
/**
 * The share of the maximum at which the bar turns low, itself included: of 20, 5 is low and 6 is
 * not.
 */
export const LOW = 0.25

export function Counter({
  label,
  name,
  current,
  min,
  max,
  set,
}: {
  /** As this table calls it. */
  label: string
  name: string
  current: number
  min: number
  max: number
  set: (value: number) => void
}) {
  // A maximum of 999 or more hides the total and the bar, yet still bounds the input and the plus
  // button.
  const limited = max < NO_MAXIMUM
  return (
    <div className="counter">
      <b className="pool-name">{label}</b>
      <PlusMinus
        less={{ label: `Lower ${name}`, disabled: current <= min, onPress: () => set(current - 1) }}
        more={{ label: `Raise ${name}`, disabled: current >= max, onPress: () => set(current + 1) }}
      >
        <NumberInput aria-label={name} min={min} max={max} value={current} onChange={set} />
        {limited && <span className="counter-max">/ {max}</span>}
      </PlusMinus>
      {limited && max >= 2 && (
        <Bar value={current} max={max} state={current / max <= LOW ? 'low' : undefined} />
      )}
    </div>
  )
}
