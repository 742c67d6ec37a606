import { useEffect, useState } from 'react'
import type { CombatantView } from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import { DigitBox } from '../../ui/DigitBox.tsx'

/** A monster's can be set; a character's are those of its sheet. */
export function HitPoints({
  combatant: { id, kind, hp = 0, maxHp = 0 },
  table,
}: {
  combatant: CombatantView
  table: TableHandle
}) {
  const [typed, setTyped] = useState<string | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever happened to it meanwhile is newer
  useEffect(() => setTyped(null), [hp])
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
    if (typed && Number(typed) !== hp) table.gm('gm:encounter:hp', { id, hp: Number(typed) })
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
        <DigitBox value={typed ?? hp} onType={setTyped} onBlur={set} /> HP / {maxHp}
      </label>
    </form>
  )
}
