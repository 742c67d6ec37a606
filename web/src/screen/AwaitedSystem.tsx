import type { TableHandle } from '../table/handle.ts'
import { kept } from '../table/kept.ts'
import type { TableState } from '../table/types.ts'

const awaitedBy = kept(({ room }: TableState) => room?.awaited)

/** Why everybody looks at an empty sheet of another game. */
export function AwaitedSystem({
  table,
  playing,
}: {
  table: TableHandle
  /** What is played meanwhile. */
  playing: string | undefined
}) {
  const awaited = table.use(awaitedBy)
  if (!awaited) return null
  const { systemId, why } = awaited
  const meanwhile = playing ? `, so it plays ${playing} for now` : ''
  return (
    <p className="table-banner" role="status">
      {why === undefined
        ? `The rules of this table don’t load at the moment${meanwhile}. Your character is safe, and comes back with them.`
        : `This table’s own game, “${systemId}”, doesn’t load${meanwhile}. ${why} Everybody’s character is safe, and comes back by itself once the game loads again.`}
    </p>
  )
}
