import { useState } from 'react'
import { refused } from '../../../protocol/index.ts'
import { Button } from '../ui/Button.tsx'
import type { SheetContext } from './types.ts'
import './ShortRestBanner.css'

/** While a short rest is on, the GM spends hit dice for a player from here. */
export function ShortRestBanner({
  pack,
  sheet,
  act,
}: Pick<SheetContext, 'pack' | 'sheet' | 'act'>) {
  const [said, setSaid] = useState('')
  const pool = (key: string | undefined) => sheet.resources.find((each) => each.key === key)
  const dice = pool(pack.rests?.hitDice?.resource)
  const healed = pool(pack.rests?.hitDice?.heals)
  if (!dice) return null

  const spend = async () => {
    const answer = await act('spendHitDie', {})
    setSaid(refused(answer) ? answer.error : `+${answer.healed} ${healed?.name ?? ''}`)
  }
  return (
    <div className="short-rest">
      <p role="status">
        <b>Short Rest.</b> Spend {dice.name} to heal: {dice.value}/{dice.max} left
        {healed && ` · ${healed.name} ${healed.value}/${healed.max}`}.
      </p>
      <Button
        asks
        size="small"
        off={dice.value <= 0 || (healed !== undefined && healed.value >= healed.max)}
        onClick={spend}
      >
        Spend a Hit Die
      </Button>
      {said && <span role="status">{said}</span>}
    </div>
  )
}
