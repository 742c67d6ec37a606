import { useState } from 'react'
import { type CombatantView, type EffectRequest, refused } from '../../../protocol/index.ts'
import { EffectPicker } from '../conditions/EffectPicker.tsx'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'

/** Opens the form that puts a condition or another effect on somebody in the fight. */
export function AddEffect({
  table,
  pack,
  to: { id, name },
}: {
  table: TableHandle
  pack: PackFile
  to: Pick<CombatantView, 'id' | 'name'>
}) {
  const [open, setOpen] = useState(false)
  async function add(effect: EffectRequest) {
    const answer = await table.addEffect({ ...effect, targetId: id })
    if (!refused(answer)) setOpen(false)
    return answer
  }
  return (
    <>
      <Button look="link" aria-expanded={open} onClick={() => setOpen(!open)}>
        + effect
      </Button>
      {open && (
        <EffectPicker pack={pack} targetName={name} onAdd={add} onCancel={() => setOpen(false)} />
      )}
    </>
  )
}
