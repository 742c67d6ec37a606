import { Button } from '../../ui/Button.tsx'
import { textOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import './field-sections.css'

/** What the player may add to the next attack, such as a sneak attack. */
export function RidersSection({ section, sheet, riders }: SectionProps) {
  const offered = sheet.riders.filter(({ available }) => available)
  const active = offered.filter(({ key }) => riders.active.includes(key))
  if (offered.length === 0) return null
  return (
    <div className="riders">
      <SectionHeading text={textOption(section.name) ?? 'Options'} />
      <div className="riders-offered">
        {offered.map((rider) => (
          <Button
            key={rider.key}
            className="rider"
            aria-pressed={active.includes(rider)}
            title={rider.description}
            onClick={() => riders.toggle(rider.key)}
          >
            <i aria-hidden="true" />
            {rider.name} <small>{rider.clearsAfter === 'never' ? 'stays on' : 'next hit'}</small>
          </Button>
        ))}
      </div>
      {active.length > 0 && (
        <p className="hint">On for your next roll: {active.map(({ name }) => name).join(', ')}.</p>
      )}
    </div>
  )
}
