import { isRecord } from '../../../../engine/records.ts'
import { asText } from '../../ui/use-typed.ts'
import { errorsAt } from '../problems.ts'
import { ChoiceBox, EditorSection, NumberBox, ProblemList } from './boxes.tsx'
import { DiceWays } from './DiceWays.tsx'
import { type Entry, setMembers } from './entries.ts'
import type { FormKit } from './kit.ts'
import { withMembers } from './share.ts'

const SINGLE_DICE = ['1d20', '1d12', '1d10', '1d8', '1d6', '1d100']
const POOL_DICE = ['d6', 'd10', 'd12', 'd8']

/** The usual ones, and the one that is chosen. */
const choicesOf = (usual: readonly string[], chosen: string) =>
  [...new Set([...usual, chosen])].filter(Boolean).map((die) => [die, die] as const)

export function DiceSection({ kit }: { kit: FormKit }) {
  const dice: Entry = isRecord(kit.draft.dice) ? kit.draft.dice : {}
  const poolDie = asText(dice.poolDie)
  const usualDie = asText(dice.default) || '1d20'
  const isPool = poolDie !== ''
  const set = (changes: Entry) => kit.change(setMembers({ dice: withMembers(dice, changes) }))
  return (
    <EditorSection
      title="Dice"
      explanation="What a player picks up to roll. The rolls further down decide exactly what each button throws."
    >
      <DiceWays
        one="One die, plus a number"
        handful="A handful of dice, counting the hits"
        isPool={isPool}
        onChoose={(pool) => {
          if (pool) return set({ default: '1d6', poolDie: 'd6', successOn: 5 })
          const kept = SINGLE_DICE.includes(usualDie) ? usualDie : '1d20'
          set({ default: kept, poolDie: undefined, successOn: undefined, critical: undefined })
        }}
      />
      {isPool ? (
        <div className="editor-inline">
          <span>
            Each die is a
            <ChoiceBox
              label="Each die is a"
              value={poolDie}
              options={choicesOf(POOL_DICE, poolDie)}
              onChange={(die) => set({ poolDie: die })}
            />
          </span>
          <span>
            A hit is
            <NumberBox
              label="A hit is this or more"
              value={dice.successOn}
              onChange={(successOn) => set({ successOn })}
            />
            or more
          </span>
        </div>
      ) : (
        <div className="editor-inline">
          The usual die
          <ChoiceBox
            label="The usual die"
            value={usualDie}
            options={choicesOf(SINGLE_DICE, usualDie)}
            onChange={(die) => set({ default: die })}
          />
        </div>
      )}
      <ProblemList problems={errorsAt(kit.errors, 'dice')} />
    </EditorSection>
  )
}
