import { useRef, useState } from 'react'
import type { PlayerRecord, SeatId } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { kept } from '../table/kept.ts'
import type { TableState } from '../table/types.ts'
import { Button } from '../ui/Button.tsx'
import { CheckBox } from '../ui/CheckBox.tsx'
import { PanelPart } from '../ui/PanelPart.tsx'
import { useAsked } from '../ui/use-asked.ts'
import './RestControls.css'

const restOf = kept(({ room }: TableState) => room?.shortRest)

export function RestControls({ table }: { table: TableHandle }) {
  const players = table.use((state) => state.players)
  const shortRest = table.use(restOf)
  /** Whom the GM ticked or unticked; anybody else rests unless they are a GM. */
  const [ticked, setTicked] = useState<ReadonlyMap<SeatId, boolean>>(new Map())
  const { busy, problem, ask } = useAsked()

  const people = players.filter(({ character }) => character)
  const rests = ({ id, isGM }: PlayerRecord) => ticked.get(id) ?? !isGM
  const chosen = people.filter(rests).map(({ id }) => id)
  const running = useRef<HTMLDivElement>(null)
  async function rest(kind: 'short' | 'long') {
    await ask(() => table.gm('gm:rest', { kind, seatIds: chosen }))
    // It stands last of all in the panel.
    running.current?.scrollIntoView({ block: 'nearest' })
  }
  return (
    <PanelPart title="Rests">
      <p className="hint">
        Choose who rests. A Short Rest opens a menu for each of them to spend Hit Dice or pass, then
        gives back short-rest uses. A Long Rest restores Hit Points, Hit Dice, spell slots and
        everything else at once.
      </p>
      {people.length === 0 ? (
        <p className="hint">Nobody has a character yet.</p>
      ) : (
        <div className="rest-people">
          {people.length > 1 && (
            <CheckBox
              label="Select all"
              checked={chosen.length === people.length}
              partly={chosen.length > 0}
              onChange={(all) => setTicked(new Map(people.map(({ id }) => [id, all])))}
            />
          )}
          {people.map((person) => (
            <CheckBox
              key={person.id}
              label={person.character}
              note={
                <>
                  {person.name}
                  {!person.online && ' · away'}
                  {shortRest?.pending.includes(person.id) && <em> resting…</em>}
                </>
              }
              checked={rests(person)}
              onChange={(on) => setTicked(new Map(ticked).set(person.id, on))}
            />
          ))}
        </div>
      )}
      <div className="gm-buttons">
        <Button asks off={busy} disabled={chosen.length === 0} onClick={() => rest('short')}>
          Short Rest
        </Button>
        <Button asks off={busy} disabled={chosen.length === 0} onClick={() => rest('long')}>
          Long Rest
        </Button>
      </div>
      {shortRest && (
        <div ref={running} className="rest-running">
          <p>
            Short Rest: {shortRest.pending.length} of {shortRest.seats.length} still choosing
            whether to spend Hit Dice. Ending it now gives everyone still resting the rest’s
            benefits.
          </p>
          <Button asks off={busy} onClick={() => ask(() => table.gm('gm:rest:end', {}))}>
            End Short Rest
          </Button>
        </div>
      )}
      {problem && (
        <p className="hint" role="alert">
          {problem}
        </p>
      )}
    </PanelPart>
  )
}
