import './EffectChip.css'

/** What is on somebody: a condition has corners and the colour of harm, any other effect is a quiet pill. */
export function EffectChip({
  name,
  condition = false,
  left,
  onRemove,
}: {
  name: string
  condition?: boolean
  /** How long it lasts, in as few letters as can be: "3r". */
  left?: string | undefined
  onRemove?: (() => void) | undefined
}) {
  return (
    <span className="effect-chip" data-condition={condition || undefined}>
      {name}
      {left && <small>{left}</small>}
      {onRemove && (
        <button type="button" aria-label={`Remove ${name}`} onClick={onRemove}>
          ×
        </button>
      )}
    </span>
  )
}
