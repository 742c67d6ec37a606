/*
 * Picks the pools that the section names out of the sheet, in the section's order, and gives each
 * the widget its display asks for. Names that the sheet doesn't have are dropped, and so are pools
 * without a maximum above 0 when hideEmpty is exactly true.
 */
import type { SheetResource } from '../../../../engine/types.ts'
import { labelOf } from '../labels.ts'
import { keysOption, textOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import type { SectionProps } from '../types.ts'
import { Counter } from './Counter.tsx'
import { DicePool } from './DicePool.tsx'
import { livePool } from './live-pool.ts'
import { VitalityHeart } from './VitalityHeart.tsx'
import './ResourcesSection.css'

/** Pools that are used up and come back: hit points, spell slots, inspiration. */
export function ResourcesSection(props: SectionProps) {
  const { section, sheet } = props
  const pools = keysOption(section.resources)
    .map((key) => sheet.resources.find((pool) => pool.key === key))
    .filter((pool) => pool !== undefined)
    .filter(({ max }) => section.hideEmpty !== true || max > 0)
  if (pools.length === 0) return null
  return (
    <>
      <SectionHeading text={textOption(section.name)} />
      <div className="resources">
        {pools.map((pool) => (
          <Pool key={pool.key} pool={pool} {...props} />
        ))}
      </div>
    </>
  )
}

function Pool({ pool, pack, sheet, ...context }: SectionProps & { pool: SheetResource }) {
  const { key, name, display } = pool
  // The count and its setter come from here for all three widgets, so they change a pool in the
  // same way.
  const live = livePool(pool, context)
  const { current, set } = live
  if (display === 'vitality') {
    return <VitalityHeart pool={pool} current={current} set={set} scale={sheet.healthScale} />
  }
  if (display === 'dice') return <DicePool pool={pool} current={current} set={set} />
  // Any other display, or none, ends up here. The spread also brings the bounds, which the other
  // two widgets take from the pool itself.
  return <Counter label={labelOf(pack, key)} name={name} {...live} />
}
