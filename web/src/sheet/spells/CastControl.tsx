import { useState } from 'react'
import type { SheetRow } from '../../../../engine/types.ts'
import { refused } from '../../../../protocol/index.ts'
import { Button } from '../../ui/Button.tsx'
import { useAsked } from '../../ui/use-asked.ts'
import type { PackListFile } from '../pack-file.ts'
import type { SheetContext } from '../types.ts'
import { CastMenu } from './CastMenu.tsx'
import type { Slots } from './slots.ts'
import './CastControl.css'

/** Takes the note off the spell that was cast before: only the newest one rolls at the level of its slot. */
let takeBack = () => {}

/** Casts a spell with a slot of its level or a higher one. The server spends the slot. */
export function CastControl({
  list,
  row: { index, values },
  slots,
  disabled,
  act,
}: {
  list: PackListFile
  row: SheetRow
  slots: readonly Slots[]
  disabled: boolean
  act: SheetContext['act']
}) {
  const [open, setOpen] = useState<Element | null>(null)
  const [note, setNote] = useState('')
  const { busy, problem, ask } = useAsked()
  const level = Number(values[list.casting?.levelColumn ?? '']) || 0
  if (level <= 0) return null
  const choices = slots.filter((slot) => slot.level >= level)
  if (choices.length === 0) {
    return <p className="cast-note">No spell slots of level {level} or higher.</p>
  }

  async function cast(slot: Slots) {
    const how = slot.pact ? { pact: true } : { level: slot.level, pact: false }
    setOpen(null)
    const answer = await ask(() => act('cast', { list: list.key, row: index, ...how }))
    if (refused(answer)) return
    takeBack()
    takeBack = () => setNote('')
    setNote(`Cast at level ${answer.level} — its dice roll at that level.`)
  }

  const isLeft = choices.some(({ left }) => left > 0)
  return (
    <>
      <Button
        asks
        className="cast"
        size="small"
        disabled={disabled || !isLeft}
        aria-busy={busy}
        aria-haspopup="dialog"
        aria-expanded={open !== null}
        onClick={({ currentTarget }) => setOpen(currentTarget)}
      >
        {isLeft ? 'Cast…' : 'No slots left'}
      </Button>
      {open && (
        <CastMenu
          spell={String(values.name ?? '')}
          level={level}
          choices={choices}
          under={open}
          onCast={cast}
          onClose={() => setOpen(null)}
        />
      )}
      {(problem || note) && <output className="cast-note">{problem || note}</output>}
    </>
  )
}
