import { useState } from 'react'
import type { PlayerRecord, PotView, SeatId } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { PanelPart } from '../ui/PanelPart.tsx'
import { Row, Rows } from '../ui/Rows.tsx'
import type { Say } from '../ui/use-note.ts'
import { GiveForm } from './GiveForm.tsx'
import { PeopleChips, stillHere, usePeople } from './PeopleChips.tsx'
import { PotAddForm } from './PotAddForm.tsx'
import './PotTab.css'

/** What each tab of the panel is given. */
export interface PotTabProps {
  table: TableHandle
  pack: PackFile | null
  isGM: boolean
  say: Say
}

/** The party's coins and loot, until somebody decides who gets what. */
export function PotTab({ table, isGM, say }: PotTabProps) {
  const { purse, coins, loot } = table.use(({ pot }) => pot)
  const people = usePeople(table)
  const [adding, setAdding] = useState(false)
  const hasCoins = coins.some(({ field }) => (purse[field] ?? 0) > 0)
  return (
    <>
      <PanelPart
        title="What the party has"
        beside={
          <Button
            look="quiet"
            size="small"
            aria-expanded={adding}
            onClick={() => setAdding(!adding)}
          >
            {adding ? 'Done' : '+ Add'}
          </Button>
        }
      >
        {coins.length > 0 && <CoinCounts purse={purse} coins={coins} />}
        {adding && (
          <PotAddForm table={table} coins={coins} say={say} onClose={() => setAdding(false)} />
        )}
        {isGM && hasCoins && <Split table={table} people={people} quiet={adding} say={say} />}
      </PanelPart>
      <PanelPart title="Loot">
        {loot.length === 0 ? (
          <p className="hint">Nothing in the pot.</p>
        ) : (
          <Rows label="Loot">
            {loot.map(({ id, name, quantity, note }) => (
              <Row
                key={id}
                name={
                  <>
                    {quantity > 1 && <span className="pot-quantity">{quantity} × </span>}
                    {name}
                  </>
                }
                facts={note}
              >
                <Button asks size="small" onClick={() => say(table.potTake(id))}>
                  Take
                </Button>
                {isGM && (
                  <Button
                    asks
                    look="quiet"
                    size="icon"
                    title="Throw it away"
                    aria-label={`Throw away ${name}`}
                    onClick={() => say(table.potDrop(id))}
                  >
                    ✕
                  </Button>
                )}
              </Row>
            ))}
          </Rows>
        )}
      </PanelPart>
      {isGM && people.length > 0 && (
        <GiveForm table={table} people={people} coins={coins} say={say} />
      )}
    </>
  )
}

/** More digits than the large figures leave room for. */
const MANY = 100_000

function CoinCounts({ purse, coins }: Pick<PotView, 'purse' | 'coins'>) {
  return (
    <dl className="coin-counts">
      {coins.map(({ field, name, short }) => {
        const count = purse[field] ?? 0
        return (
          <div
            key={field}
            title={name}
            data-none={count === 0 || undefined}
            data-many={count >= MANY || undefined}
          >
            <dt>{short}</dt>
            <dd>{count}</dd>
          </div>
        )
      })}
    </dl>
  )
}

const NOBODY: ReadonlySet<SeatId> = new Set()

function Split({
  table,
  people,
  quiet,
  say,
}: {
  table: TableHandle
  people: readonly PlayerRecord[]
  /** Something else is the next thing to press. */
  quiet: boolean
  say: Say
}) {
  const [chosen, setChosen] = useState(NOBODY)
  const seatIds = stillHere(people, chosen)
  return (
    <div className="pot-split">
      <PeopleChips people={people} chosen={chosen} onChoose={setChosen} />
      <Button
        asks
        look={quiet ? 'plain' : 'main'}
        disabled={seatIds.length === 0}
        onClick={async () => {
          await say(table.potDivide(seatIds))
          setChosen(NOBODY)
        }}
      >
        Split between {seatIds.length || 'nobody'}
      </Button>
      <p className="hint">
        Coin that will not divide stays in the pot. Nothing is ever swapped for a bigger coin.
      </p>
    </div>
  )
}
