import {
  type Allowance,
  type TableOptions,
  TableOptionsForm,
} from '../settings/TableOptionsForm.tsx'
import type { GameSystem } from '../settings/use-game-systems.ts'
import { useLendable } from '../settings/use-membership.ts'
import { Button } from '../ui/Button.tsx'
import './HostPanel.css'

export function HostPanel({
  options,
  systems,
  allowance,
  signedIn,
  onChange,
  onCancel,
}: {
  options: TableOptions
  systems: readonly GameSystem[]
  allowance: Allowance | null
  signedIn: boolean
  onChange: (options: TableOptions) => void
  onCancel: () => void
}) {
  const owns = useLendable(signedIn)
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
      <TableOptionsForm
        value={options}
        systems={systems}
        allowance={allowance}
        owns={owns}
        onChange={onChange}
      />
    </section>
  )
}
