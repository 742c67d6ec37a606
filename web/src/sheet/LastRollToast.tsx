import { useEffect, useState } from 'react'
import { isSaveAlone } from '../../../protocol/index.ts'
import { Tag } from '../ui/Tag.tsx'
import { useAtClose } from '../ui/use-at-close.ts'
import { useLasting } from '../ui/use-lasting.ts'
import type { NoRoll, OwnRoll } from './arrived-roll.ts'
import { useOwnRolls } from './use-own-rolls.ts'
import './LastRollToast.css'
import type { SheetTable } from './types.ts'

const SHOWN_FOR_MS = 5000

/**
 * The seat's newest roll, or why there is none, for whoever has the sheet over the chat; between rolls, what its place
 * is for.
 */
export function LastRollToast({ table, between }: { table: SheetTable; between?: string }) {
  const state = table.use(({ ownRoll }) => ownRoll)
  const isOnItsWay = useLasting(state === 'on its way')
  const [roll, setRoll] = useState<OwnRoll | NoRoll | null>(null)
  useOwnRolls(table, setRoll, setRoll)
  useAtClose(() => setRoll(null))
  useEffect(() => {
    if (!roll) return
    const timer = setTimeout(() => setRoll(null), SHOWN_FOR_MS)
    return () => clearTimeout(timer)
  }, [roll])
  return (
    // The log reads out what came of a roll, and once is enough.
    <div className="roll-toast" role="status" aria-live="off">
      <span className="unseen" aria-live="polite">
        {isOnItsWay && 'Your roll is under way.'}
      </span>
      {isOnItsWay ? (
        <p aria-hidden="true">Your roll is on its way…</p>
      ) : state === 'lost' ? (
        <p>Your roll may not have reached the table. If the log doesn’t show it, roll again.</p>
      ) : roll?.type === 'system' ? (
        <div key={roll.id} data-refused>
          {roll.text}
        </div>
      ) : roll ? (
        <RollText key={roll.id} {...roll} />
      ) : (
        <p aria-hidden="true">{between}</p>
      )}
    </div>
  )
}

function RollText(roll: OwnRoll) {
  const { total, hits, label, why, mode, riders, target, outcome, save, applied, text } = roll
  const reason = why || mode
  const hasTotal = !isSaveAlone(roll)
  return (
    <div>
      {hasTotal && <b>{hits ?? total}</b>}
      <div className="roll-toast-text">
        <p>
          {label || 'Roll'} {reason && <Tag>{reason}</Tag>}
          {riders?.map((name) => (
            <Tag key={name} look="gold">
              + {name}
            </Tag>
          ))}
        </p>
        {target && (
          <p className="roll-toast-target" data-outcome={outcome}>
            → {target.name}
            {outcome && ` · ${outcome === 'crit' ? 'critical hit' : outcome}`}
            {save && ` · ${save.success ? 'made' : 'failed'} the save`}
            {applied &&
              hasTotal &&
              ` · ${applied.healed ? `+${applied.amount} HP` : `${applied.amount} damage`} · ${applied.status}`}
          </p>
        )}
        {text && <small>{text}</small>}
        {hasTotal && <small>{roll.formula}</small>}
      </div>
    </div>
  )
}
