import { memo, useState } from 'react'
import type { PartyEntry, SeatId, SeatSheet } from '../../../protocol/index.ts'
import { displayValue, labelOf } from '../sheet/labels.ts'
import { Bar } from '../sheet/numbers/Bar.tsx'
import { LOW, NO_MAXIMUM } from '../sheet/numbers/Counter.tsx'
import { livePool } from '../sheet/numbers/live-pool.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { type PartyLayout, partySubtitle } from '../sheet/party-layout.ts'
import type { TableHandle } from '../table/handle.ts'
import { Avatar } from '../ui/Avatar.tsx'
import { Button } from '../ui/Button.tsx'
import { DigitBox } from '../ui/DigitBox.tsx'
import { useGmCharacterEdit } from './use-gm-character-edit.ts'
import './PartyCard.css'

interface Shown {
  pack: PackFile
  layout: PartyLayout
  sheet: SeatSheet
}

/** One character at a glance, and hits and heals without opening the sheet. */
export const PartyCard = memo(function PartyCard({
  table,
  entry,
  pack,
  layout,
  onOpen,
}: Omit<Shown, 'sheet'> & {
  table: TableHandle
  entry: PartyEntry
  onOpen: (seatId: SeatId) => void
}) {
  const { seatId, player, color, isGM, online, character, sheet } = entry
  if (!character) return null
  const subtitle = partySubtitle(pack, layout, character)
  const [main] = layout.resources
  return (
    <li className="party-card">
      <button type="button" title="Open the full sheet" onClick={() => onOpen(seatId)}>
        <Avatar name={player} color={color} size={36} dim={!online} />
        <span>
          <b className="name">{character.name}</b>
          <small>
            {player}
            {isGM && ' (GM)'}
            {!online && ' · away'}
          </small>
          {subtitle && <small>{subtitle}</small>}
        </span>
        <i aria-hidden="true">›</i>
      </button>
      {sheet && <Numbers pack={pack} layout={layout} sheet={sheet} />}
      {main !== undefined && <Wounds table={table} seatId={seatId} pack={pack} pool={main} />}
    </li>
  )
})

function Numbers({ pack, layout, sheet }: Shown) {
  const pools = layout.resources.flatMap((key) => {
    const pool = sheet.resources.find((each) => each.key === key)
    return pool && (pool.max > 0 || pool.value > 0) ? [pool] : []
  })
  const stats = layout.stats.filter(
    ({ stat, showIf }) =>
      (showIf === undefined || sheet.values[showIf]) && (sheet.values[stat] ?? null) !== null,
  )
  return (
    <dl>
      {pools.map(({ key, value, max }) => {
        const limited = max < NO_MAXIMUM
        return (
          <div key={key} data-pool>
            <dt>{labelOf(pack, key)}</dt>
            <dd>
              {value}
              {limited && <small> / {max}</small>}
              {limited && max > 0 && (
                <Bar value={value} max={max} state={value / max <= LOW ? 'low' : undefined} />
              )}
            </dd>
          </div>
        )
      })}
      {stats.map(({ stat }) => (
        <div key={stat}>
          <dt>{labelOf(pack, stat)}</dt>
          <dd>{displayValue(pack, stat, sheet.values[stat])}</dd>
        </div>
      ))}
    </dl>
  )
}

/** So many off a pool, or back onto it. */
function Wounds({
  table,
  seatId,
  pack,
  pool: key,
}: {
  table: TableHandle
  seatId: SeatId
  pack: PackFile
  pool: string
}) {
  const [typed, setTyped] = useState('')
  const { character, sheet, replace } = useGmCharacterEdit(table, seatId, pack)
  const change = (sign: 1 | -1) => {
    const pool = sheet?.resources.find((each) => each.key === key)
    if (!pool || !character || Number(typed) === 0) return
    // It is saved at once: a fight doesn't wait for somebody to stop typing.
    const hurt = structuredClone(character)
    const { current, set } = livePool(pool, { character, update: (act) => act(hurt) })
    set(current + sign * Number(typed))
    replace(hurt)
    setTyped('')
  }
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        change(-1)
      }}
    >
      <DigitBox
        placeholder="Amount"
        aria-label={`Amount of ${labelOf(pack, key)}`}
        value={typed}
        onType={setTyped}
      />
      <Button asks type="submit" disabled={typed === ''}>
        Damage
      </Button>
      <Button asks disabled={typed === ''} onClick={() => change(1)}>
        Heal
      </Button>
    </form>
  )
}
