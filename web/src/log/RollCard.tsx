import { memo } from 'react'
import { isSaveAlone, type RollLine, type Stamp } from '../../../protocol/index.ts'
import { Tag } from '../ui/Tag.tsx'
import { Dice } from './Dice.tsx'
import { RollFrame } from './RollFrame.tsx'
import { RollOutcome } from './RollOutcome.tsx'
import { extreme } from './roll-dice.ts'

export const RollCard = memo(function RollCard({
  entry,
  mine,
  fresh,
}: {
  entry: RollLine & Stamp
  mine: boolean
  /** Plays its arrival. */
  fresh: boolean
}) {
  const { label, why, mode, riders, total, hits, formula, dice, secret, target, text } = entry
  const reason = why || mode
  return (
    <RollFrame
      entry={entry}
      fresh={fresh}
      mine={mine}
      secret={secret}
      extreme={extreme(dice)}
      head={
        <>
          <span>{label || 'rolled'}</span>
          {reason && <Tag>{reason}</Tag>}
          {riders?.map((rider) => (
            <Tag key={rider}>+ {rider}</Tag>
          ))}
        </>
      }
    >
      {!isSaveAlone(entry) && (
        <div className="roll-body">
          <strong
            className="roll-total"
            role="img"
            aria-label={hits === undefined ? `Total ${total}` : `Hits ${hits}`}
          >
            {hits ?? total}
          </strong>
          <div>
            <code>{formula}</code>
            <Dice groups={dice} />
          </div>
        </div>
      )}
      {target && <RollOutcome entry={{ ...entry, target }} />}
      {text && <footer>{text}</footer>}
      {secret && <footer>Hidden roll — only you can see this result.</footer>}
    </RollFrame>
  )
})
