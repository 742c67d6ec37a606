import { useState } from 'react'
import type { Character } from '../../../engine/types.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { Button } from '../ui/Button.tsx'
import { type Increase, type Increases, raisedBy } from './picks.ts'
import '../ui/Field.css'

/** Puts a feat's points on the scores: all on one, or one on each of several where the feat allows it. */
export function IncreasePicker({
  pack,
  character,
  inc,
  value,
  onChange,
}: {
  pack: PackFile
  character: Character
  inc: Increase
  value: Increases
  onChange: (increases: Increases) => void
}) {
  const { amount, split, max } = inc
  // A game system may ask for more than there are.
  const selectors = Math.min(amount, pack.attributes?.length ?? 0)
  const [apart, setApart] = useState(false)
  /** Of each selector, so that a choice stays where it was made. */
  const [places, setPlaces] = useState<string[]>([])
  const start = (splitting: boolean) => {
    setApart(splitting)
    setPlaces([])
    onChange({})
  }
  const given = { pack, character, inc, taken: Object.keys(value) }
  if (apart) {
    return (
      <div className="increase">
        <Button look="link" onClick={() => start(false)}>
          +{amount} to one score instead
        </Button>
        {Array.from({ length: selectors }, (_, place) => (
          <ScoreSelector
            // biome-ignore lint/suspicious/noArrayIndexKey: a place is all that a selector is
            key={place}
            points={1}
            chosen={places[place] ?? ''}
            onChoose={(key) => {
              const next = Array.from({ length: selectors }, (_, at) =>
                at === place ? key : (places[at] ?? ''),
              )
              setPlaces(next)
              onChange(Object.fromEntries(next.filter(Boolean).map((each) => [each, 1])))
            }}
            {...given}
          />
        ))}
      </div>
    )
  }
  return (
    <div className="increase">
      <ScoreSelector
        points={amount}
        chosen={given.taken[0] ?? ''}
        onChoose={(key) => onChange(key === '' ? {} : { [key]: amount })}
        {...given}
      />
      {split && (
        <Button look="link" onClick={() => start(true)}>
          +1 to {amount} different scores instead
        </Button>
      )}
      {max !== undefined && <p className="hint">No score can go above {max} this way.</p>}
    </div>
  )
}

function ScoreSelector({
  points,
  chosen,
  taken,
  pack,
  character,
  inc,
  onChoose,
}: {
  points: number
  chosen: string
  taken: string[]
  pack: PackFile
  character: Character
  inc: Increase
  onChoose: (key: string) => void
}) {
  return (
    <label>
      +{points} to
      <select
        className="input"
        data-due={chosen === '' || undefined}
        value={chosen}
        onChange={({ target }) => onChoose(target.value)}
      >
        <option value="">Choose…</option>
        {raisedBy(points, inc, pack, character.attributes).map(({ key, name, from, to, fits }) => (
          <option key={key} value={key} disabled={!fits || (key !== chosen && taken.includes(key))}>
            {name} ({from} → {to})
          </option>
        ))}
      </select>
    </label>
  )
}
