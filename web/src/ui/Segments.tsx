import type { ReactNode } from 'react'
import './Segments.css'

/** One of a few, all of them in sight. */
export function Segments<Key extends string>({
  label,
  options,
  chosen,
  disabled = false,
  wide = false,
  onChoose,
}: {
  label: string
  options: readonly { key: Key; name: ReactNode }[]
  chosen: Key
  disabled?: boolean
  /** Takes the whole line, in equal parts. */
  wide?: boolean
  onChoose: (key: Key) => void
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend of its own
    <div className="segments" role="group" aria-label={label} data-wide={wide || undefined}>
      {options.map(({ key, name }) => (
        <button
          key={key}
          type="button"
          aria-pressed={key === chosen}
          disabled={disabled}
          onClick={() => onChoose(key)}
        >
          {name}
        </button>
      ))}
    </div>
  )
}
