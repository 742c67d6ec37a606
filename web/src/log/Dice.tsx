import type { DiceGroup, DiceTerm } from '../../../protocol/index.ts'
import { DiceIcon } from '../ui/DiceIcon.tsx'
import './Dice.css'
import { operator } from './rollDice.ts'

/** A formula may throw more than a thousand dice; so many are shown without their outlines. */
const MAX_OUTLINES = 60

/** Every die that was thrown, and every number that was added. */
export function Dice({ groups }: { groups: readonly DiceGroup[] }) {
  return (
    <div className="dice">
      {groups.map((group, place) => {
        const sign = operator(group, place === 0)
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a roll never changes
          <span key={place}>
            {sign && <em>{sign}</em>}
            {'sides' in group ? <Group group={group} /> : Math.abs(group.flat)}
          </span>
        )
      })}
    </div>
  )
}

function Group({ group: { sides, rolls } }: { group: DiceTerm }) {
  return rolls.map(({ value, dropped }, place) => (
    <span
      // biome-ignore lint/suspicious/noArrayIndexKey: a roll never changes
      key={place}
      className="die"
      data-face={value === sides ? 'highest' : value === 1 ? 'lowest' : undefined}
      data-dropped={dropped || undefined}
      title={dropped ? `d${sides} (dropped)` : `d${sides}`}
    >
      {rolls.length <= MAX_OUTLINES && <DiceIcon sides={sides} size={28} />}
      {value}
    </span>
  ))
}
