// The seat's own character for the table's game system: fetched at every join, saved a moment after each change.
import { useCallback, useEffect, useRef, useState } from 'react'
import type { Character } from '../../../engine/types.ts'
import type { SeatSheet } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/packFile.ts'
import type { SheetState } from '../sheet/types.ts'
import type { TableHandle } from '../table/handle.ts'

export interface OwnCharacter extends SheetState {
  systemId: string | null
  /** The game system by its own words, before the table's renames. */
  basePack: PackFile | null
}

const SAVE_DELAY_MS = 250

export function useCharacter(table: TableHandle): OwnCharacter {
  const systemId = table.use(({ room }) => room?.systemId ?? null)
  const session = table.use((state) => state.session)
  const push = table.use(({ characterPush }) => characterPush)
  const [pack, setPack] = useState<PackFile | null>(null)
  const [character, setCharacter] = useState<Character | null>(null)
  const [sheet, setSheet] = useState<SeatSheet | null>(null)
  const [error, setError] = useState('')
  const latest = useRef<Character | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const show = useCallback((next: Character) => {
    latest.current = next
    setCharacter(next)
  }, [])
  const save = useCallback(
    async (sent: Character | null, fresh = false) => {
      const answer = await table.saveCharacter(sent, { fresh })
      if ('error' in answer) return setError(answer.error)
      setError('')
      setSheet(answer.sheet)
      if (latest.current === sent || sent === null) show(answer.character)
    },
    [table, show],
  )

  useEffect(() => {
    if (systemId === null) return
    const load = async () => {
      const answer = await fetch(`/api/systems/${encodeURIComponent(systemId)}`)
      setPack(await answer.json())
    }
    load().catch(({ message }) => setError(`Couldn’t load the game system (${message}).`))
  }, [systemId])

  // biome-ignore lint/correctness/useExhaustiveDependencies: every join fetches anew
  useEffect(() => {
    if (systemId !== null) save(null)
  }, [systemId, session, save])

  useEffect(() => {
    if (!push || push.character.systemId !== systemId) return
    show(push.character)
    setSheet(push.sheet)
  }, [push, systemId, show])

  const update = useCallback(
    (change: (character: Character) => void) => {
      if (!latest.current) return
      const next = structuredClone(latest.current)
      change(next)
      show(next)
      clearTimeout(timer.current)
      timer.current = setTimeout(() => save(next), SAVE_DELAY_MS)
    },
    [save, show],
  )
  const replace = useCallback(
    (next: Character) => {
      show(next)
      save(next, true)
    },
    [save, show],
  )
  return { systemId, basePack: pack, pack, character, sheet, error, update, replace }
}
