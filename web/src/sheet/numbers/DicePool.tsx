/*
 * Draws a pool either as a row of dice to press or, when it has no dice or more than twelve, as a
 * number with plus and minus. Both ways report the new count through set and keep nothing
 * themselves, so the display follows the current value passed in.
 */
import type { SheetResource } from '../../../../engine/types.ts'
import { DiceIcon } from '../../ui/DiceIcon.tsx'
import { PlusMinus } from '../../ui/PlusMinus.tsx'
import { Tag } from '../../ui/Tag.tsx'
import './DicePool.css'

/** A larger pool is a number: nobody counts thirty dice. */
const MOST_DICE = 12
/**
 * Sides of the icon when the pool names no die.
 */
const BLANK_FACE = 6

/** A pool that is spent die by die, such as hit dice. */
export function DicePool({
  pool,
  current,
  set,
}: {
  pool: SheetResource
  current: number
  set: (value: number) => void
}) {
  const { name, die } = pool
  // A negative maximum counts as 0, which leads to the plus and minus form.
  const max = Math.max(0, pool.max)
  const tally = (
    <span className="dice-tally">
      <b>{current}</b> / {max}
    </span>
  )
  return (
    <div className="dice-pool">
      <b className="pool-name">
        {name} {die && <Tag>d{die}</Tag>}
      </b>
      {max >= 1 && max <= MOST_DICE ? (
        <>
          <div className="dice-pool-dice">
            {Array.from({ length: max }, (_, before) => before + 1).map((number) => {
              // Dice are numbered from 1, and those above current are spent. With 3 of 5 left,
              // pressing die 2 sets 1, so 2 and 3 are both spent; pressing die 5 sets 5, which
              // brings back 4 as well.
              const spent = number > current
              return (
                <button
                  key={number}
                  type="button"
                  data-spent={spent || undefined}
                  aria-label={`${spent ? 'Unspend' : 'Spend'} ${name} ${number} of ${max}`}
                  title={spent ? 'Put this one back' : 'Spend this one'}
                  onClick={() => set(spent ? number : number - 1)}
                >
                  <DiceIcon sides={die ?? BLANK_FACE} size={20} />
                </button>
              )
            })}
          </div>
          {tally}
        </>
      ) : (
        <>
          <PlusMinus
            less={{
              label: `Spend ${name}`,
              disabled: current <= 0,
              onPress: () => set(current - 1),
            }}
            more={{
              label: `Restore ${name}`,
              disabled: current >= max,
              onPress: () => set(current + 1),
            }}
          >
            <output>{current}</output>
          </PlusMinus>
          {tally}
        </>
      )}
    </div>
  )
}
