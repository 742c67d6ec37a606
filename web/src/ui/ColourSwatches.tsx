import type { ReactNode } from 'react'
import { seatColours } from './seat-colour.ts'
import './ColourSwatches.css'

/** The colours of a seat to choose from. */
export function ColourSwatches({
  chosen,
  onChoose,
  children,
}: {
  chosen: string
  onChoose: (colour: string) => void
  /** More ways to choose one, after them. */
  children?: ReactNode
}) {
  return (
    <fieldset className="swatches">
      <legend>Your colour</legend>
      <div>
        {seatColours.map((colour) => (
          <button
            key={colour}
            type="button"
            style={{ background: colour }}
            aria-label={`Colour ${colour}`}
            aria-pressed={colour === chosen.toLowerCase()}
            onClick={() => onChoose(colour)}
          />
        ))}
        {children}
      </div>
    </fieldset>
  )
}
