import type { CombatantView } from '../../../../protocol/index.ts'
import './StatBlock.css'

/** All that the GM may look up about a monster. */
export function StatBlock({ creature }: { creature: NonNullable<CombatantView['creature']> }) {
  const { speed, immunities, resistances, traits, actions } = creature
  return (
    <div className="stat-block">
      {speed && <p>Speed {speed}</p>}
      {immunities.length > 0 && <p>Immune: {immunities.join(', ')}</p>}
      {resistances.length > 0 && <p>Resists: {resistances.join(', ')}</p>}
      {[...traits, ...actions].map(({ name, text }, place) => (
        <p key={`${String(place)} ${name}`}>
          <b>{name}.</b> {text}
        </p>
      ))}
    </div>
  )
}
