import type { CombatantView, PlayerRecord } from '../../../protocol/index.ts'
import { EffectBadge } from '../conditions/EffectBadge.tsx'
import { variables } from '../map/variables.ts'
import { HealthWord } from '../ui/HealthWord.tsx'
import { CombatantName } from './CombatantName.tsx'
import { Initiative } from './Initiative.tsx'
import { resisted } from './resisted.ts'
import './CombatantChip.css'

/** One of those who fight: a press aims at them, or not any more. */
export function CombatantChip({
  combatant,
  color,
  me,
  targeted,
  onTarget,
  onRemoveEffect,
}: {
  combatant: CombatantView
  /** Of the seat whose character it is. */
  color: string | undefined
  me: PlayerRecord
  targeted: boolean
  onTarget: (id: string | null) => void
  onRemoveEffect: (effectId: string) => void
}) {
  const { id, name, seatId, isTurn, effects, hp, maxHp, ac } = combatant
  // Games have words of their own for it. Another host may say only this one.
  const down = combatant.down || combatant.status === 'Down'
  const mine = seatId === me.id
  const hasNumbers = hp !== undefined && !isNumberless(combatant)
  const aim = () => onTarget(targeted ? null : id)
  const resists = resisted(combatant)
  return (
    <li
      className="combatant-chip"
      aria-current={isTurn || undefined}
      data-targeted={targeted || undefined}
      data-down={down || undefined}
      style={healthStyle(combatant)}
    >
      <button
        type="button"
        aria-pressed={targeted}
        title={targeted ? 'Your target — click again to clear' : `Target ${name}`}
        onClick={aim}
      >
        <Initiative value={combatant.initiative} color={color} />
        <b>
          <CombatantName name={name}>{mine && <small> (you)</small>}</CombatantName>
        </b>
        <span>
          {hasNumbers ? (
            `${hp}/${maxHp} · AC ${ac}`
          ) : (
            <HealthWord word={combatant.status} color={combatant.statusColor} />
          )}
        </span>
      </button>
      {(effects.length > 0 || resists) && (
        // biome-ignore lint/a11y/noStaticElementInteractions: a part of the button above, with its own tooltips
        // biome-ignore lint/a11y/useKeyWithClickEvents: the button takes the keys
        <div onClick={aim}>
          {effects.map((effect) => (
            <EffectBadge
              key={effect.id}
              effect={effect}
              canRemove={me.isGM || mine || effect.source === me.name}
              onRemove={() => onRemoveEffect(effect.id)}
            />
          ))}
          {resists && <span title={`Resists ${resists}`}>Resists {resists}</span>}
        </div>
      )}
    </li>
  )
}

/** Whoever has left the table, or plays by rules without any. */
export const isNumberless = ({ kind, maxHp }: CombatantView): boolean =>
  kind === 'pc' && maxHp === 0

/** How much of them is left, for those who may know it. */
function healthStyle({ hp, maxHp, statusColor }: CombatantView) {
  if (hp === undefined || !maxHp) return
  const left = Math.min(100, Math.round((hp / maxHp) * 100))
  return variables({ '--band': statusColor, '--left': `${left}%` })
}
