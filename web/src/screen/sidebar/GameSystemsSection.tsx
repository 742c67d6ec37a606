import { useGameSystems } from '../../settings/use-game-systems.ts'
import { Tag } from '../../ui/Tag.tsx'

export function GameSystemsSection({ activeId }: { activeId: string | null }) {
  const systems = useGameSystems()
  return (
    <section>
      <h2 className="label">Game systems</h2>
      {systems === undefined && <p>Loading…</p>}
      {(systems === null || systems?.length === 0) && <p>None installed.</p>}
      {systems?.map(({ id, name, version }) => (
        <p key={id} className="sidebar-line">
          {name} v{version}
          {id === activeId && <Tag look="gold">in use</Tag>}
        </p>
      ))}
    </section>
  )
}
