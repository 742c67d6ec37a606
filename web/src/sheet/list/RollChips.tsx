import type { SheetRow, SheetRowRoll } from '../../../../engine/types.ts'
import { Button } from '../../ui/Button.tsx'
import { asList } from '../options.ts'
import type { PackListFile } from '../pack-file.ts'

/** What only asks for a save rolls nothing, and must not read as if it did. */
const NO_DICE = '0'

/** The rolls that a row is good for as it is held right now. */
export function RollChips({
  list,
  row: { rolls, values },
  disabled,
  onRoll,
}: {
  list: PackListFile
  row: SheetRow
  disabled: boolean
  onRoll: (roll: string) => void
}) {
  const layout = ({ key }: SheetRowRoll) => list.rolls?.find((each) => each.key === key)
  const isShown = (roll: SheetRowRoll) => {
    const rule = layout(roll)?.showWhen
    return (
      roll.notation !== null && (!rule || asList(rule.is).includes(values[rule.column] ?? false))
    )
  }
  return rolls.filter(isShown).map((roll) => {
    const dice = roll.notation === NO_DICE ? '' : roll.notation
    const { suffix: told = '', also } = layout(roll) ?? {}
    const kinds = [values[told], also?.type && values[also.type]]
    const suffix = kinds.filter(Boolean).join(' + ').toLowerCase()
    return (
      <Button
        key={roll.key}
        asks
        className="roll-chip"
        size="small"
        title={`Roll ${roll.name}`}
        disabled={disabled}
        onClick={() => onRoll(roll.key)}
      >
        <small>{roll.name}</small>
        {(dice || suffix) && (
          <span>
            <b>{dice}</b> {suffix}
          </span>
        )}
      </Button>
    )
  })
}
