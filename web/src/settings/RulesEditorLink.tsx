import { isRecord } from '../../../engine/records.ts'
import { useAnswer } from '../service/use-answer.ts'
import { askEditor } from '../stored/editor-key.ts'
import { Button } from '../ui/Button.tsx'
import type { GameSystem } from './use-game-systems.ts'

/** To the editor of the table's rules. Only the computer that hosts the games, and has its key, may open it. */
export function RulesEditorLink({
  systemId,
  systems,
}: {
  systemId: string
  systems: readonly GameSystem[]
}) {
  const answer = useAnswer('/api/editor/allowed', askEditor)
  if (!isRecord(answer) || answer.allowed !== true) return null
  const isOurs = systems.some(({ id, source }) => id === systemId && source === 'yours')
  const page = `/?edit-system=${encodeURIComponent(isOurs ? systemId : 'start')}`
  return (
    <div className="sidebar-line">
      <Button size="small" onClick={() => window.open(page, '_blank', 'noreferrer')}>
        {isOurs ? 'Change these rules' : 'Make your own version of these rules'}
      </Button>
      <small>Opens the editor; saving updates this table straight away.</small>
    </div>
  )
}
