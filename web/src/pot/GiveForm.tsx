import { useState } from 'react'
import type { PlayerRecord, PotView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { AskForm } from '../ui/Press.tsx'
import type { Say } from '../ui/use-note.ts'
import { CoinBoxes, lootOf, NOTHING } from './CoinBoxes.tsx'

/** From the GM's own hand to one person, past the pot. */
export function GiveForm({
  table,
  people,
  coins,
  say,
}: {
  table: TableHandle
  people: readonly PlayerRecord[]
  coins: PotView['coins']
  say: Say
}) {
  const [chosen, setChosen] = useState('')
  const [typed, setTyped] = useState(NOTHING)
  const seatId = people.some(({ id }) => id === chosen) ? chosen : ''
  return (
    <details className="give-form">
      <summary>Give something to one person</summary>
      <AskForm
        className="pot-form"
        onSubmit={async () => {
          await say(table.potGive(seatId, lootOf(typed)))
          setTyped(NOTHING)
        }}
      >
        <select
          className="input"
          aria-label="Who gets it"
          value={seatId}
          onChange={({ target }) => setChosen(target.value)}
        >
          <option value="">Choose…</option>
          {people.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
        <CoinBoxes coins={coins} typed={typed} onType={setTyped} />
        <Button type="submit" disabled={seatId === ''}>
          Hand it over
        </Button>
      </AskForm>
    </details>
  )
}
