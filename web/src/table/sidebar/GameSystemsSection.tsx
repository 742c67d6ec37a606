import { useEffect, useState } from 'react'
import { Tag } from '../../ui/Tag.tsx'

interface InstalledSystem {
  id: string
  name: string
  version: string
}

export function GameSystemsSection({ activeId }: { activeId: string | null }) {
  const [systems, setSystems] = useState<InstalledSystem[] | null>(null)
  useEffect(() => {
    const gone = new AbortController()
    fetch('/api/systems', { signal: gone.signal })
      .then((answer) => (answer.ok ? answer.json() : []))
      .then((list) => setSystems(Array.isArray(list) ? list : []))
      .catch(() => {
        if (!gone.signal.aborted) setSystems([])
      })
    return () => gone.abort()
  }, [])
  return (
    <section>
      <h2 className="label">Game systems</h2>
      {!systems && <p>Loading…</p>}
      {systems?.length === 0 && <p>None installed.</p>}
      {systems?.map(({ id, name, version }) => (
        <p key={id} className="sidebar-line">
          {name} v{version}
          {id === activeId && <Tag look="gold">in use</Tag>}
        </p>
      ))}
    </section>
  )
}
