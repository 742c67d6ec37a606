import { useState } from 'react'
import { refuse, refused } from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Button } from '../../ui/Button.tsx'
import { Field } from '../../ui/Field.tsx'

const EXAMPLE = `[{ "name": "Cave Troll", "type": "Large giant", "cr": "5",
  "ac": 15, "hp": 84, "hpDice": "8d10+40", "speed": "30 ft",
  "resistances": ["Cold"],
  "actions": [{ "name": "Claw", "attack": { "kind": "Melee", "bonus": 7 },
    "damage": [{ "dice": "2d6+4", "type": "Slashing" }] }] }]`

/** Creatures that somebody has written down elsewhere: one, or a list of them. */
export function PasteCreatures({
  table,
  report,
  onMade,
}: {
  table: TableHandle
  report: Report
  onMade: () => void
}) {
  const [text, setText] = useState('')

  async function add() {
    const read = parse(text)
    if ('problem' in read) return report(refuse(`That isn’t valid JSON: ${read.problem}`))
    const answer = await table.gm('gm:monster:custom', { creatures: read.creatures })
    const added = refused(answer) ? 0 : answer.added
    report(answer, `${added} creature(s) saved.`)
    if (added > 0) onMade()
  }
  return (
    <div className="paste-creatures">
      <Field label="Or paste creatures as JSON">
        <textarea
          className="input"
          rows={6}
          spellCheck={false}
          placeholder={EXAMPLE}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </Field>
      <Button asks disabled={text.trim() === ''} onClick={add}>
        Import
      </Button>
    </div>
  )
}

function parse(text: string): { creatures: unknown[] } | { problem: string } {
  try {
    const read: unknown = JSON.parse(text)
    return { creatures: Array.isArray(read) ? read : [read] }
  } catch (fault) {
    return { problem: fault instanceof Error ? fault.message : String(fault) }
  }
}
