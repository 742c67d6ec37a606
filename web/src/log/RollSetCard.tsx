import type { RollSetLine, Stamp } from '../../../protocol/index.ts'
import { RollFrame } from './RollFrame.tsx'
import './RollSetCard.css'

/** Several results of one formula, as for ability scores. */
export function RollSetCard({ entry, fresh }: { entry: RollSetLine & Stamp; fresh: boolean }) {
  return (
    <RollFrame entry={entry} fresh={fresh} head={entry.label && <span>{entry.label}</span>}>
      <div className="roll-set">
        {entry.results.map(({ total, dice }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a roll never changes
          <strong key={place} title={everyDie(dice)}>
            {total}
          </strong>
        ))}
      </div>
      <code>{entry.formula}</code>
    </RollFrame>
  )
}

function everyDie(dice: RollSetLine['results'][number]['dice']): string {
  return dice
    .flatMap((group) => ('rolls' in group ? group.rolls : []))
    .map(({ value, dropped }) => (dropped ? `(${value})` : value))
    .join(' ')
}
