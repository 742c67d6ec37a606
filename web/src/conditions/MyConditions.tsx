import { useRef, useState } from 'react'
import { type EffectRequest, type EffectView, refused } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { SectionHeading } from '../sheet/SectionHeading.tsx'
import { kept } from '../table/kept.ts'
import type { TableState } from '../table/types.ts'
import { Button } from '../ui/Button.tsx'
import { EffectBadge } from './EffectBadge.tsx'
import { EffectPicker } from './EffectPicker.tsx'
import { effectGroups } from './effect-choices.ts'
import '../sheet/list/ListSection.css'
import './MyConditions.css'
import type { SheetTable } from '../sheet/types.ts'

/** What is on the own character, in a fight or out of one. */
export function MyConditions({ table, pack }: { table: SheetTable; pack: PackFile }) {
  const { id, effects } = table.use(mine)
  const [adding, setAdding] = useState(false)
  const opener = useRef<HTMLButtonElement>(null)
  if (effectGroups(pack).length === 0) return null

  const close = () => {
    setAdding(false)
    opener.current?.focus()
  }
  async function add(effect: EffectRequest) {
    const answer = await table.addEffectToSelf(effect)
    if (!refused(answer)) close()
    return answer
  }
  return (
    <section className="sheet-list" aria-label="Conditions">
      <header>
        <SectionHeading text="Conditions" />
        <Button
          ref={opener}
          look={adding ? 'plain' : 'quiet'}
          size="small"
          aria-expanded={adding}
          onClick={() => setAdding(!adding)}
        >
          {adding ? 'Cancel' : '+ Add'}
        </Button>
      </header>
      {effects.length === 0 ? (
        <p className="hint">Nothing on you right now.</p>
      ) : (
        <div className="my-conditions">
          {effects.map((effect) => (
            <EffectBadge
              key={effect.id}
              effect={effect}
              canRemove
              onRemove={() => table.removeEffect(id, effect.id)}
            />
          ))}
        </div>
      )}
      {adding && <EffectPicker pack={pack} targetName="you" onAdd={add} onCancel={close} />}
    </section>
  )
}

const NOTHING: { id: string; effects: EffectView[] } = { id: '', effects: [] }

/** Of the own combatant, so much as this block shows. */
const mine = kept(({ encounter, me }: TableState) => {
  const own = encounter.combatants.find(({ kind, seatId }) => kind === 'pc' && seatId === me?.id)
  return own ? { id: own.id, effects: own.effects } : NOTHING
})
