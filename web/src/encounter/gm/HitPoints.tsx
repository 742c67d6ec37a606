import { useState } from 'react'
import type { CombatantView } from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import { DigitBox } from '../../ui/DigitBox.tsx'
import { useAtClose } from '../../ui/use-at-close.ts'

/** A monster's can be set; a character's are those of its sheet. */
export function HitPoints({
  combatant: { id, kind, hp = 0, maxHp = 0 },
  table,
}: {
  combatant: CombatantView
  table: TableHandle
}) {
  /** What is typed, in place of how many. */
  const [typed, setTyped] = useState<{ text: string; of: number } | null>(null)
  useAtClose(() => setTyped(null))
  if (kind === 'pc') {
    return (
      <span>
        <b>
          {hp}/{maxHp}
        </b>{' '}
        HP
      </span>
    )
  }

  function set() {
    const points = Number(typed?.text)
    if (typed?.text && points !== hp) table.gm('gm:encounter:hp', { id, hp: points })
    setTyped(null)
  }
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        set()
      }}
    >
      <label>
        <DigitBox
          value={typed?.text ?? hp}
          onType={(text) => setTyped({ text, of: typed?.of ?? hp })}
          // Whatever happened to it since somebody began to type, and then left the box, is newer.
          onBlur={() => (typed?.of === hp ? set() : setTyped(null))}
        />{' '}
        HP / {maxHp}
      </label>
    </form>
  )
}
