import type { BuilderStep } from './steps.ts'
import './StepMarks.css'

/** How far it is. What was done can be gone back to. */
export function StepMarks({
  steps,
  at,
  onGo,
}: {
  steps: readonly BuilderStep[]
  at: number
  onGo: (place: number) => void
}) {
  return (
    <ol className="step-marks" aria-label={`Step ${at + 1} of ${steps.length}`}>
      {steps.map(({ title }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the steps stay in their places
        <li key={place}>
          <button
            type="button"
            title={title}
            aria-current={place === at ? 'step' : undefined}
            data-done={place < at || undefined}
            disabled={place > at}
            onClick={() => onGo(place)}
          >
            {place + 1}
          </button>
        </li>
      ))}
    </ol>
  )
}
