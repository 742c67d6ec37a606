import { NumberInput } from '../fields/NumberInput.tsx'
import { within } from '../fields/wholeNumber.ts'
import { labelOf } from '../labels.ts'
import { PlusMinus } from '../numbers/PlusMinus.tsx'
import type { SheetContext } from '../types.ts'

/** How often a feature can still be used. */
export function FeatureUses({
  resource: key,
  pack,
  sheet,
  character,
  update,
}: { resource: string } & Pick<SheetContext, 'pack' | 'sheet' | 'character' | 'update'>) {
  const resource = sheet.resources.find((each) => each.key === key)
  if (!resource || resource.max <= 0) return null
  const { name, min = 0, max } = resource
  const count = within(character.resources[key]?.value ?? resource.value, { min, max })
  const set = (value: number) =>
    update((next) => {
      next.resources[key] = { value: within(value, { min, max }) }
    })
  return (
    <span className="feature-uses" title={labelOf(pack, key)}>
      <PlusMinus
        less={{ label: `Spend one ${name}`, disabled: count <= min, onPress: () => set(count - 1) }}
        more={{
          label: `Get back one ${name}`,
          disabled: count >= max,
          onPress: () => set(count + 1),
        }}
      >
        <NumberInput aria-label={name} min={min} max={max} value={count} onChange={set} />
        <span>/ {max}</span>
      </PlusMinus>
    </span>
  )
}
