import { useState } from 'react'
import type { PotView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { AskForm } from '../ui/Press.tsx'
import type { Say } from '../ui/use-note.ts'
import { CoinBoxes, lootOf, NOTHING } from './CoinBoxes.tsx'

/** Whatever somebody found, put where everybody sees it. */
export function PotAddForm({
  table,
  coins,
  say,
  onClose,
}: {
  table: TableHandle
  coins: PotView['coins']
  say: Say
  onClose: () => void
}) {
  const [typed, setTyped] = useState(NOTHING)
  return (
    <AskForm
      className="pot-form"
      onSubmit={async () => {
        await say(table.potAdd(lootOf(typed)))
        onClose()
      }}
    >
      <CoinBoxes coins={coins} typed={typed} onType={setTyped} />
      <Button look="main" type="submit">
        Into the pot
      </Button>
    </AskForm>
  )
}
