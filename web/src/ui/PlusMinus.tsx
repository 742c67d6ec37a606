import type { ReactNode } from 'react'
import './PlusMinus.css'

export interface Step {
  label: string
  title?: string
  disabled: boolean
  onPress: () => void
}

/** One less and one more, around the number they change. */
export function PlusMinus({
  less,
  more,
  children,
}: {
  less: Step
  more: Step
  children: ReactNode
}) {
  return (
    <span className="plus-minus">
      <StepButton {...less} sign="−" />
      {children}
      <StepButton {...more} sign="+" />
    </span>
  )
}

function StepButton({ label, title, disabled, onPress, sign }: Step & { sign: string }) {
  return (
    <button type="button" aria-label={label} title={title} disabled={disabled} onClick={onPress}>
      {sign}
    </button>
  )
}
