import { memo, useState } from 'react'
import type { CombatantView } from '../../../../protocol/index.ts'
import { EffectBadge } from '../../conditions/EffectBadge.tsx'
import type { PackFile } from '../../sheet/pack-file.ts'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Button } from '../../ui/Button.tsx'
import { HealthWord } from '../../ui/HealthWord.tsx'
import { AddEffect } from '../AddEffect.tsx'
import { isNumberless } from '../CombatantChip.tsx'
import { CombatantName } from '../CombatantName.tsx'
import { Initiative } from '../Initiative.tsx'
import { resisted } from '../resisted.ts'
import { Attacks } from './Attacks.tsx'
import { HitPoints } from './HitPoints.tsx'
import { StatBlock } from './StatBlock.tsx'
import './CombatantCard.css'

/** Who they are, how they do, what is on them, and what a monster can do. */
export const CombatantCard = memo(function CombatantCard({
  combatant,
  color,
  pack,
  table,
  mode,
  target,
  report,
}: {
  combatant: CombatantView
  /** Of the seat whose character it is. */
  color: string | undefined
  pack: PackFile | null
  table: TableHandle
  /** How its attacks are rolled; null for plainly. */
  mode: string | null
  /** The name of whoever is aimed at. */
  target: string | undefined
  report: Report
}) {
  const { id, kind, name, isTurn, effects, creature, ac } = combatant
  const resists = resisted(combatant)
  const [unfolded, setUnfolded] = useState(false)
  return (
    <article className="combatant-card" aria-label={name} aria-current={isTurn || undefined}>
      <header>
        <Initiative value={combatant.initiative ?? '—'} color={color} />
        <div>
          <h3 className="name">
            <CombatantName name={name} />
          </h3>
          <small>
            {creature
              ? [creature.type, creature.cr && `CR ${creature.cr}`].filter(Boolean).join(' · ')
              : kind === 'pc'
                ? 'Player character'
                : 'Its stat block comes with its turn.'}
          </small>
        </div>
        <Button
          asks
          look="quiet"
          size="icon"
          aria-label={`Remove ${name}`}
          onClick={() => table.gm('gm:encounter:remove', { id })}
        >
          ✕
        </Button>
      </header>
      <div className="combatant-figures">
        {!isNumberless(combatant) && (
          <>
            <span>
              <b>{ac}</b> AC
            </span>
            <HitPoints combatant={combatant} table={table} />
          </>
        )}
        <HealthWord word={combatant.status} color={combatant.statusColor} />
        {isTurn && (
          <Button asks size="small" onClick={() => report(table.endTurn(id))}>
            End turn
          </Button>
        )}
      </div>
      <div className="combatant-effects">
        {effects.map((effect) => (
          <EffectBadge
            key={effect.id}
            effect={effect}
            canRemove
            onRemove={() => report(table.removeEffect(id, effect.id))}
          />
        ))}
        {resists && <small>Resists {resists}</small>}
        {pack && <AddEffect table={table} pack={pack} to={combatant} />}
      </div>
      {creature && (
        <>
          <Attacks
            actions={creature.actions}
            target={target}
            onRoll={(action, part) => {
              // A tap on its token is enough for that.
              const isOwnTarget = table.state().targetId === id
              const sure = `Attack ${name}? That’s your target. To attack somebody else, target them first.`
              if (isOwnTarget && !confirm(sure)) return
              report(table.monsterRoll(id, action, part, part === 'attack' ? mode : null))
            }}
          />
          <Button look="link" aria-expanded={unfolded} onClick={() => setUnfolded(!unfolded)}>
            {unfolded ? 'Hide stat block' : 'Show stat block'}
          </Button>
          {unfolded && <StatBlock creature={creature} />}
        </>
      )}
    </article>
  )
})
