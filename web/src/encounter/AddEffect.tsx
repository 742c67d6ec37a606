import { useRef, useState } from 'react'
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
  /** The button, if the keyboard opened the form; it goes on from there. */
  const opener = useRef<HTMLElement | null>(null)
  function close() {
    setOpen(false)
    opener.current?.focus()
  }
  async function add(effect: EffectRequest) {
    const answer = await table.addEffect({ ...effect, targetId: id })
    if (!refused(answer)) close()
    return answer
  }
  return (
    <>
      <Button
        look="link"
        aria-expanded={open}
        onClick={({ currentTarget }) => {
          opener.current = currentTarget.matches(':focus-visible') ? currentTarget : null
          setOpen(!open)
        }}
      >
        + effect
      </Button>
      {open && <EffectPicker pack={pack} targetName={name} onAdd={add} onCancel={close} />}
    </>
  )
}
