import { useEffect, useMemo, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { relayCodeFromPath } from '../service/relay.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import { rulesFromTable } from './rules-from-table.ts'
import { withLabels } from './with-labels.ts'

interface Loaded {
  systemId: string
  pack: PackFile | null
  error: string
}

const NOT_HERE =
  'This game plays by rules that its GM made, and they didn’t arrive. Load this page again; if that doesn’t help, ask the GM to update their app.'

/** The table's game system, by its own words and by the table's. */
export function usePack(table: TableHandle, systemId: string | null) {
  const session = table.use((state) => state.session)
  // Every moved token brings a new room, with the same words in it.
  const labels = table.use(useShallow(({ room }) => room?.labels))
  const [loaded, setLoaded] = useState<Loaded | null>(null)
  const current = loaded?.systemId === systemId ? loaded : null
  const missing = !current?.pack

  // biome-ignore lint/correctness/useExhaustiveDependencies: what failed is tried again at the next join
  useEffect(() => {
    if (systemId === null || !missing) return
    let wanted = true
    load(systemId, table).then((result) => {
      if (wanted) setLoaded(result)
    })
    return () => {
      wanted = false
    }
  }, [systemId, session, missing])

  const basePack = current?.pack ?? null
  const pack = useMemo(() => basePack && withLabels(basePack, labels), [basePack, labels])
  return { basePack, pack, error: current?.error ?? '' }
}

async function load(systemId: string, table: TableHandle): Promise<Loaded> {
  const failed = (error: string) => ({ systemId, pack: null, error })
  try {
    const answer = await fetch(`/api/systems/${encodeURIComponent(systemId)}`)
    if (answer.ok) return { systemId, pack: await answer.json(), error: '' }
    // This page comes from the service, which only has the rules that everybody has.
    if (answer.status === 404 && relayCodeFromPath() !== null) {
      const pack = await rulesFromTable(table)
      return pack?.id === systemId ? { systemId, pack, error: '' } : failed(NOT_HERE)
    }
    return failed(`Couldn’t load the game system (HTTP ${answer.status}).`)
  } catch (fault) {
    return failed(
      `Couldn’t load the game system (${fault instanceof Error ? fault.message : String(fault)}).`,
    )
  }
}
