import { useState } from 'react'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { DiceIcon } from '../ui/DiceIcon.tsx'
import { Press } from '../ui/Press.tsx'
import { Segments } from '../ui/Segments.tsx'
import { NARROW, useMedia } from '../ui/use-media.ts'
import { type Keep, keepInForce, notation, PLAIN, type Throw, throwLabel } from './notation.ts'
import { Stepper } from './Stepper.tsx'
import './DiceTray.css'

const TRAY_DICE = [4, 6, 8, 10, 12, 20, 100]
const MAX_DICE = 20
const MAX_MODIFIER = 20
const KEEPS: { key: Keep; name: string }[] = [
  { key: 'all', name: 'Add all' },
  { key: 'high', name: 'Keep highest' },
  { key: 'low', name: 'Keep lowest' },
]

export function DiceTray({ table }: { table: TableHandle }) {
  const isGM = table.use(({ me }) => me?.isGM === true)
  const folds = useMedia(NARROW)
  const [thrown, setThrown] = useState(PLAIN)
  const [hidden, setHidden] = useState(false)
  const [open, setOpen] = useState(false)

  const secret = isGM && hidden
  const changed = thrown.count !== 1 || thrown.modifier !== 0 || thrown.keep !== 'all'
  const custom = changed || secret
  return (
    <section className="dice-tray" aria-label="Dice">
      <div className="dice-tray-dice">
        {TRAY_DICE.map((sides) => (
          <Press
            key={sides}
            asks
            title={`Roll ${notation(thrown, sides)}`}
            onClick={() => table.roll(notation(thrown, sides), throwLabel(thrown), secret)}
          >
            <DiceIcon sides={sides} size={26} />d{sides}
          </Press>
        ))}
        {folds && (
          <button
            type="button"
            aria-expanded={open}
            data-custom={custom || undefined}
            onClick={() => setOpen(!open)}
          >
            <b aria-hidden="true">{open ? '▾' : '⋯'}</b>
            {custom ? 'Custom' : 'Options'}
          </button>
        )}
      </div>
      {(open || !folds) && (
        <div className="dice-tray-options">
          <ThrowOptions thrown={thrown} onChange={setThrown} />
          {isGM ? (
            <Button
              size="small"
              role="switch"
              aria-checked={hidden}
              title="Only you will see the result"
              onClick={() => setHidden(!hidden)}
            >
              Hidden roll
            </Button>
          ) : (
            <span className="dice-tray-hint">GM roll only</span>
          )}
          {secret && (
            <span className="dice-tray-hint" data-beside-dice>
              Everybody sees a roll with /r.
            </span>
          )}
          {changed && (
            <Button look="link" onClick={() => setThrown(PLAIN)}>
              Reset
            </Button>
          )}
        </div>
      )}
    </section>
  )
}

function ThrowOptions({ thrown, onChange }: { thrown: Throw; onChange: (thrown: Throw) => void }) {
  const { count, modifier } = thrown
  const inForce = keepInForce(thrown)
  return (
    <>
      <Stepper
        label="Dice"
        value={count}
        min={1}
        max={MAX_DICE}
        onChange={(next) => onChange({ ...thrown, count: next })}
        format={(value) => `×${value}`}
      />
      <Stepper
        label="Modifier"
        value={modifier}
        min={-MAX_MODIFIER}
        max={MAX_MODIFIER}
        onChange={(next) => onChange({ ...thrown, modifier: next })}
        format={(value) => (value === 0 ? '±0' : value > 0 ? `+${value}` : `−${-value}`)}
      />
      <Segments
        label="Which dice count"
        options={KEEPS}
        chosen={inForce}
        disabled={count < 2}
        onChoose={(keep) => onChange({ ...thrown, keep })}
      />
    </>
  )
}
