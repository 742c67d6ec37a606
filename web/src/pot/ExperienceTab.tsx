import { useState } from 'react'
import {
  type AnswerOf,
  MAX_AWARD_REASON,
  type Refusal,
  refused,
  type SeatId,
} from '../../../protocol/index.ts'
import { Button } from '../ui/Button.tsx'
import { PanelPart } from '../ui/PanelPart.tsx'
import { AskForm } from '../ui/Press.tsx'
import { selectAll } from '../ui/select-all.ts'
import { PeopleChips, stillHere, usePeople } from './PeopleChips.tsx'
import type { PotTabProps } from './PotTab.tsx'
import './ExperienceTab.css'

type Worth = Exclude<AnswerOf<'xp:encounter'>, Refusal>

/** The GM decides what something taught them. What the fight was worth is only an offer. */
export function ExperienceTab({ table, say }: PotTabProps) {
  const people = usePeople(table)
  const [worth, setWorth] = useState<Worth | null>(null)
  const [chosen, setChosen] = useState<ReadonlySet<SeatId>>(new Set())
  const [amount, setAmount] = useState('')
  const [why, setWhy] = useState('')
  const seatIds = stillHere(people, chosen)

  async function ask() {
    const answer = await table.encounterXp()
    say(answer)
    if (refused(answer)) return
    setWorth(answer)
    const sharers = seatIds.length || people.length || 1
    if (answer.total > 0) setAmount(String(Math.floor(answer.total / sharers)))
  }
  return (
    <PanelPart title="Hand out experience">
      <Button asks onClick={ask}>
        What was that fight worth?
      </Button>
      {worth && <p role="status">{worthInWords(worth)}</p>}
      <PeopleChips people={people} chosen={chosen} onChoose={setChosen} />
      <AskForm
        className="experience-form"
        onSubmit={async () => {
          await say(table.awardXp(seatIds, Number(amount), why.trim()))
          // Whatever the answer: one that was lost must not invite a second award.
          setAmount('')
          setWhy('')
        }}
      >
        <input
          className="input"
          aria-label="Experience each"
          inputMode="numeric"
          autoComplete="off"
          placeholder="XP each"
          value={amount}
          onFocus={selectAll}
          onChange={({ target }) => setAmount(target.value)}
        />
        <input
          className="input"
          aria-label="What for"
          autoComplete="off"
          placeholder="What for (optional)"
          maxLength={MAX_AWARD_REASON}
          value={why}
          onChange={({ target }) => setWhy(target.value)}
        />
        <Button look="main" type="submit" disabled={seatIds.length === 0 || amount.trim() === ''}>
          Give it
        </Button>
      </AskForm>
      <p className="hint">
        That is what each of them gets. Nobody levels up on their own — reaching the number says so,
        and Level Up asks the real questions.
      </p>
    </PanelPart>
  )
}

function worthInWords({ total, from }: Worth): string {
  if (total <= 0) return 'Nothing in the fight is dead yet.'
  const names = from.map(({ name }) => name).join(', ')
  return `${total.toLocaleString('en-US')} XP for ${names}.`
}
