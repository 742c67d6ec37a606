import { Popover } from '../../ui/Popover.tsx'
import { Press } from '../../ui/Press.tsx'
import type { Slots } from './slots.ts'
import './CastMenu.css'

/** Asks for the level to cast a spell at, beside the button that was pressed. */
export function CastMenu({
  spell,
  level,
  choices,
  under,
  onCast,
  onClose,
}: {
  spell: string
  level: number
  choices: readonly Slots[]
  under: Element
  onCast: (slot: Slots) => Promise<void>
  onClose: () => void
}) {
  return (
    <Popover label={`Cast ${spell} at which level?`} beside={under} onClose={onClose}>
      <div className="cast-menu">
        <p className="label">Cast at which level?</p>
        {choices.map((slot) => (
          <Press
            key={`${slot.pact}${slot.level}`}
            asks
            disabled={slot.left <= 0}
            onClick={() => onCast(slot)}
          >
            <span>
              {slot.pact ? `Pact slot (level ${slot.level})` : `Level ${slot.level}`}
              {slot.level > level && ' · upcast'}
            </span>
            <b>
              {slot.left}/{slot.max}
            </b>
          </Press>
        ))}
      </div>
    </Popover>
  )
}
