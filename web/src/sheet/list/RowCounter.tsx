import type { SheetRow } from '../../../../engine/types.ts'
import { PlusMinus } from '../../ui/PlusMinus.tsx'
import type { PackListFile } from '../pack-file.ts'

/** How many are left of what a row uses up: arrows in a quiver, charges of a wand. */
export function RowCounter({
  counter: { column, max, when, name = column },
  values,
  onChange,
}: {
  counter: NonNullable<PackListFile['counter']>
  values: SheetRow['values']
  onChange: (count: number) => void
}) {
  const most = max === undefined ? Infinity : Number(values[max]) || 0
  if (most <= 0 || (when !== undefined && values[when] !== true)) return null
  const count = Number(values[column]) || 0
  const step = (label: string, next: number) => ({
    label,
    disabled: false,
    onPress: () => onChange(next),
  })
  return (
    <span className="list-counter" title={name} data-empty={count === 0 || undefined}>
      <PlusMinus
        less={step(`One less ${name}`, Math.max(0, count - 1))}
        more={step(`One more ${name}`, Math.min(most, count + 1))}
      >
        <span>
          <b>{count}</b>
          {max !== undefined && `/${most}`} {name}
        </span>
      </PlusMinus>
    </span>
  )
}
