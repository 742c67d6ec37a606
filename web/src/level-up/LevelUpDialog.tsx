// The next level: what it brings, what it asks, and how its hit points come about. The server rolls and decides.
import { useEffect, useState } from 'react'
import type { Character, LevelOffer, SheetFeature } from '../../../engine/types.ts'
import { type LevelUpRequest, refuse } from '../../../protocol/index.ts'
import { abilityIn, addedBonus, entryOf } from '../sheet/labels.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { SheetContext } from '../sheet/types.ts'
import { Button } from '../ui/Button.tsx'
import { onEscape } from '../ui/on-escape.ts'
import { useAsked } from '../ui/use-asked.ts'
import { LevelChoice } from './LevelChoice.tsx'
import { isMade, type Picks } from './picks.ts'
import './LevelUpDialog.css'

interface LevelUpProps {
  pack: PackFile
  character: Character
  leveling: LevelOffer
  /** What the next level brings. */
  gains: SheetFeature[]
  act: SheetContext['act']
  onDone: () => void
}

export function LevelUpDialog({ pack, character, leveling, gains, act, onDone }: LevelUpProps) {
  const [picks, setPicks] = useState<Picks>({})
  const { busy, problem, ask, heard } = useAsked()
  const { level, hitDie, average, perLevel, minimum, choices } = leveling
  const next = level + 1
  const [from] = useState(level)
  // Also where the answer was lost: the next level is another question.
  useEffect(() => {
    if (level > from) onDone()
  }, [level, from, onDone])
  const bonus = addedBonus(perLevel)
  const ability = abilityIn(pack, pack.leveling?.perLevel)
  const usual = Math.max(minimum, average + perLevel)
  const entries = (catalog: string, key: string | undefined) => entryOf(pack, catalog, key)
  const ready = choices.every((choice) => {
    const pick = picks[choice.key]
    return isMade(choice, pick, entries(choice.catalog, pick?.ref))
  })

  async function take(method: LevelUpRequest['method']) {
    const answer = await ask(() => act('levelUp', { method, choices: picks }))
    if ('ok' in answer) onDone()
    else heard(refuse(answer.error || 'That didn’t work.'))
  }

  return (
    <dialog open className="level-up" data-layer aria-label="Level up" onKeyDown={onEscape(onDone)}>
      <h3 className="name">
        Level {level} → {next}
      </h3>
      <p>
        Hit points for the new level: your d{hitDie}
        {bonus}
        {ability && ` (${ability})`}, at least {minimum}. Taking the average gives {usual}.
      </p>
      {gains.length > 0 && (
        <p>
          New at level {next}: {gains.map(({ name }) => name).join(', ')}.
        </p>
      )}
      {choices.map((choice) => (
        <LevelChoice
          key={choice.key}
          pack={pack}
          character={character}
          choice={choice}
          pick={picks[choice.key]}
          onPick={(pick) => {
            const { [choice.key]: _, ...others } = picks
            setPicks(pick ? { ...others, [choice.key]: pick } : others)
          }}
          entryOf={({ catalog }, key) => entries(catalog, key)}
        />
      ))}
      {problem && <p role="alert">{problem}</p>}
      <div className="level-up-end">
        <Button
          asks
          off={busy}
          disabled={!ready}
          title={ready ? undefined : 'Make the choices above first'}
          onClick={() => take('roll')}
        >
          Roll 1d{hitDie}
          {bonus}
        </Button>
        <Button asks off={busy} disabled={!ready} onClick={() => take('average')}>
          Take {usual} ({average}
          {bonus})
        </Button>
        <Button look="quiet" onClick={onDone}>
          Cancel
        </Button>
      </div>
    </dialog>
  )
}
