import { useEffect, useState } from 'react'
import { refused, SHORT_REST } from '../../../protocol/index.ts'
import { abilityIn, addedBonus } from '../sheet/labels.ts'
import type { SheetState } from '../sheet/types.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { Modal } from '../ui/Modal.tsx'
import { useAsked } from '../ui/use-asked.ts'
import '../ui/Dialog.css'
import './ShortRestMenu.css'

const HEADING = 'Short Rest'

/** Shows while the GM's short rest waits for this seat: it spends Hit Dice or passes. */
export function ShortRest({ table, sheetState }: { table: TableHandle; sheetState: SheetState }) {
  const until = table.use(({ room, me }) =>
    me && room?.shortRest?.pending.includes(me.id) ? room.shortRest.until : null,
  )
  const [over, setOver] = useState<number | null>(null)
  useEffect(() => {
    if (until === null) return
    // The server sends no word when it is over.
    const timer = setTimeout(() => setOver(until), SHORT_REST)
    return () => clearTimeout(timer)
  }, [until])
  if (until === null || until === over) return null
  return <ShortRestMenu key={until} table={table} sheetState={sheetState} />
}

export function ShortRestMenu({
  table,
  sheetState: { pack, sheet },
}: {
  table: Pick<TableHandle, 'characterAction' | 'finishRest'>
  sheetState: Pick<SheetState, 'pack' | 'sheet'>
}) {
  const [healed, setHealed] = useState<number[]>([])
  const { busy, problem, ask } = useAsked()
  const rule = pack?.rests?.hitDice
  if (!rule || !sheet) return null

  const pool = (key: string) => sheet.resources.find((each) => each.key === key)
  const dice = pool(rule.resource)
  const health = pool(rule.heals)
  const canHeal = dice !== undefined && dice.value > 0 && !(health && health.value >= health.max)
  const { leveling } = sheet
  // Another host names the die with the next level alone.
  const hitDie = sheet.hitDie ?? (leveling && { sides: leveling.hitDie, bonus: leveling.perLevel })
  const bonus = addedBonus(hitDie?.bonus ?? 0)
  const ability = abilityIn(pack, rule.bonus)

  async function spend() {
    const answer = await ask(() => table.characterAction('spendHitDie', {}))
    if (!refused(answer)) setHealed([...healed, answer.healed])
  }
  return (
    <Modal className="dialog short-rest-menu" aria-label={HEADING} onClose={() => {}}>
      <header>
        {/* The menu opens by itself. On its first button, the next space of whoever is typing would spend a die. */}
        <h2
          className="name"
          tabIndex={-1}
          ref={(heading) => heading?.setAttribute('autofocus', '')}
        >
          {HEADING}
        </h2>
      </header>
      <div className="dialog-body">
        <p>
          Spend Hit Dice to heal — each one heals its roll
          {bonus}
          {bonus && ability && ` (${ability})`}, at least {rule.minimum ?? 1}. Or pass. Either way,
          finishing gives you the rest’s other benefits.
        </p>
        <dl>
          {[health, dice].map(
            (each) =>
              each && (
                <div key={each.key}>
                  <dt>{each.name}</dt>{' '}
                  <dd>
                    {each.value}/{each.max}
                  </dd>
                </div>
              ),
          )}
        </dl>
        {healed.length > 0 && (
          <p role="status">Healed {healed.map((amount) => `+${amount}`).join(', ')}.</p>
        )}
        {problem && <p role="alert">{problem}</p>}
        <div>
          <Button asks off={busy || !canHeal} onClick={spend}>
            Spend a Hit Die{hitDie && hitDie.sides > 0 && ` (d${hitDie.sides}${bonus})`}
          </Button>
          <Button
            // Nobody is led past their healing.
            look={canHeal && healed.length === 0 ? 'plain' : 'main'}
            asks
            off={busy}
            onClick={() => ask(table.finishRest)}
          >
            {healed.length > 0 ? 'Finish Short Rest' : 'Pass — finish the rest'}
          </Button>
        </div>
      </div>
    </Modal>
  )
}
