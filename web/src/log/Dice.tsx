import type { DiceGroup, DiceTerm } from '../../../protocol/index.ts'
import { DiceIcon } from '../ui/DiceIcon.tsx'
import './Dice.css'
import { operator } from './roll-dice.ts'

/** A formula may throw more than a thousand dice; so many are shown small, and without their outlines. */
const MAX_OUTLINES = 60

/** Every die that was thrown, and every number that was added. */
export function Dice({ groups }: { groups: readonly DiceGroup[] }) {
  const thrown = groups.reduce((sum, group) => sum + ('rolls' in group ? group.rolls.length : 0), 0)
  const many = thrown > MAX_OUTLINES
  return (
    <div className="dice" data-many={many || undefined}>
      {groups.map((group, place) => {
        const sign = operator(group, place === 0)
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a roll never changes
          <span key={place}>
            {sign && <em>{sign}</em>}
            {'sides' in group ? <Group group={group} outlined={!many} /> : Math.abs(group.flat)}
          </span>
        )
      })}
    </div>
  )
}

function Group({ group: { sides, rolls }, outlined }: { group: DiceTerm; outlined: boolean }) {
  return rolls.map(({ value, dropped }, place) => (
    <span
      // biome-ignore lint/suspicious/noArrayIndexKey: a roll never changes
      key={place}
      className="die"
      data-face={value === sides ? 'highest' : value === 1 ? 'lowest' : undefined}
      data-dropped={dropped || undefined}
      title={dropped ? `d${sides} (dropped)` : `d${sides}`}
    >
      {outlined && <DiceIcon sides={sides} size={28} />}
      {value}
    </span>
  ))
}
