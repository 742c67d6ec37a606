import { type TableOptions, TableOptionsForm } from '../settings/TableOptionsForm.tsx'
import type { GameSystem } from '../settings/use-game-systems.ts'
import { Button } from '../ui/Button.tsx'
import './HostPanel.css'

export function HostPanel({
  options,
  systems,
  onChange,
  onCancel,
}: {
  options: TableOptions
  systems: readonly GameSystem[]
  onChange: (options: TableOptions) => void
  onCancel: () => void
}) {
  return (
    <section className="host-panel" aria-labelledby="host-panel-title">
      <header>
        <h2 id="host-panel-title" className="name">
          Host a new game
        </h2>
        <Button look="quiet" size="icon" aria-label="Cancel hosting" onClick={onCancel}>
          ✕
        </Button>
      </header>
      {/* What is lent is chosen at the table: a game that isn't there yet can't hold it. */}
      <TableOptionsForm value={options} systems={systems} owns={[]} onChange={onChange} />
    </section>
  )
}
