import { Press } from './Press.tsx'
import './EffectChip.css'

/** What is on somebody: a condition has corners and the colour of harm, any other effect is a quiet pill. */
export function EffectChip({
  name,
  note,
  condition = false,
  left,
  title,
  onRemove,
}: {
  name: string
  note?: string | undefined
  condition?: boolean
  /** How long it lasts, in as few letters as can be: "3r". */
  left?: string | undefined
  title?: string | undefined
  onRemove?: (() => void) | undefined
}) {
  return (
    <span className="effect-chip" data-condition={condition || undefined} title={title}>
      <span>{note ? `${name}: ${note}` : name}</span>
      {left && <small>{left}</small>}
      {onRemove && (
        <Press
          asks
          aria-label={`Remove ${name}`}
          onClick={(event) => {
            // The chip may sit in something that is pressed for another reason.
            event.stopPropagation()
            onRemove()
          }}
        >
          ×
        </Press>
      )}
    </span>
  )
}
