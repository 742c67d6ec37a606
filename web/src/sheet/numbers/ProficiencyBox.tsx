import { setField } from '../fields/fields-of.ts'
import { LoneTick } from '../fields/Tick.tsx'
import { labelOf } from '../labels.ts'
import type { SheetContext } from '../types.ts'

/** A proficiency that the class gives stays; one that the player adds on top lives in a field of its own. */
export function ProficiencyBox({
  toggle,
  proficient,
  pack,
  sheet,
  character,
  update,
}: Pick<SheetContext, 'pack' | 'sheet' | 'character' | 'update'> & {
  /** The field that the player ticks. */
  toggle: string
  /** The value that says whether the character is proficient at all. */
  proficient: string | undefined
}) {
  const byHand = character.fields[toggle] === true
  const granted = !byHand && proficient !== undefined && Boolean(sheet.values[proficient])
  const name = labelOf(pack, toggle)
  return (
    <LoneTick
      aria-label={name}
      title={granted ? 'Proficient from your class' : name}
      data-granted={granted || undefined}
      disabled={granted}
      checked={byHand || granted}
      onChange={(checked) => update(setField(toggle, checked))}
    />
  )
}
