import { contrastColour, seatColours } from '../ui/seat-colour.ts'
import './CustomColour.css'

/** A swatch that opens the browser's own colour picker. */
export function CustomColour({
  chosen,
  onChoose,
}: {
  chosen: string
  onChoose: (colour: string) => void
}) {
  const own = !seatColours.includes(chosen.toLowerCase())
  return (
    <label
      className="custom-colour"
      data-chosen={own || undefined}
      style={own ? { background: chosen, color: contrastColour(chosen) } : undefined}
    >
      {!own && <span aria-hidden="true">+</span>}
      <input
        type="color"
        aria-label="Custom colour"
        value={chosen}
        onChange={(event) => onChoose(event.target.value)}
      />
    </label>
  )
}
