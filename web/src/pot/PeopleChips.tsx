import type { PlayerRecord, SeatId } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Avatar } from '../ui/Avatar.tsx'
import './PeopleChips.css'

/** Who can be given something: everybody but the GMs. */
export function usePeople(table: TableHandle): PlayerRecord[] {
  return table.use((state) => state.players).filter(({ isGM }) => !isGM)
}

/** Of those chosen, who is still there. */
export const stillHere = (people: readonly PlayerRecord[], chosen: ReadonlySet<SeatId>): SeatId[] =>
  people.filter(({ id }) => chosen.has(id)).map(({ id }) => id)

export function PeopleChips({
  people,
  chosen,
  onChoose,
}: {
  people: readonly PlayerRecord[]
  chosen: ReadonlySet<SeatId>
  onChoose: (chosen: ReadonlySet<SeatId>) => void
}) {
  if (people.length === 0) return null
  return (
    <div className="people-chips">
      {people.map(({ id, name, color }) => (
        <button
          key={id}
          type="button"
          aria-pressed={chosen.has(id)}
          onClick={() => onChoose(toggled(chosen, id))}
        >
          <Avatar name={name} color={color} size={22} />
          <span>{name}</span>
        </button>
      ))}
      <button type="button" onClick={() => onChoose(new Set(people.map(({ id }) => id)))}>
        Everyone
      </button>
    </div>
  )
}

function toggled(chosen: ReadonlySet<SeatId>, id: SeatId): ReadonlySet<SeatId> {
  const next = new Set(chosen)
  if (!next.delete(id)) next.add(id)
  return next
}
