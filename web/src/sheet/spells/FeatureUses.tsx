import { PlusMinus } from '../../ui/PlusMinus.tsx'
import { NumberInput } from '../fields/NumberInput.tsx'
import { labelOf } from '../labels.ts'
import { livePool } from '../numbers/live-pool.ts'
import type { SheetContext } from '../types.ts'

/** How often a feature can still be used. */
export function FeatureUses({
  resource: key,
  pack,
  sheet,
  ...context
}: { resource: string } & Pick<SheetContext, 'pack' | 'sheet' | 'character' | 'update'>) {
  const resource = sheet.resources.find((each) => each.key === key)
  if (!resource || resource.max <= 0) return null
  const { name } = resource
  const { min, max, current, set } = livePool(resource, context)
  return (
    <span className="feature-uses" title={labelOf(pack, key)}>
      <PlusMinus
        less={{
          label: `Spend one ${name}`,
          disabled: current <= min,
          onPress: () => set(current - 1),
        }}
        more={{
          label: `Get back one ${name}`,
          disabled: current >= max,
          onPress: () => set(current + 1),
        }}
      >
        <NumberInput aria-label={name} min={min} max={max} value={current} onChange={set} />
        <span>/ {max}</span>
      </PlusMinus>
    </span>
  )
}
