// A GM's edit of one player's character. The player may change it at the same time: each keeps what the other left
// alone, and where both changed the same, the GM decides.
import { createDraft } from '../character/draft.ts'
import { withoutFullPools } from '../character/full-pools.ts'
import { AWAY } from '../character/own-character.ts'
import type { Followed } from '../character/use-followed.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import type { TableHandle } from '../table/handle.ts'
import type { TableState } from '../table/types.ts'

/** As much of a table as a GM's edit hears of. */
export type SeenTable = Pick<TableState, 'status' | 'party'> & {
  room: { systemId: string | null } | null
}

interface Table extends Pick<TableHandle, 'saveCharacterFor'> {
  state(): SeenTable
  subscribe(listener: (state: SeenTable, before: SeenTable) => void): () => void
}

export function followPlayer(
  table: Table,
  seatId: string,
  systemId: string,
  rules: () => PackFile | null,
): Followed {
  const draft = createDraft((character) => {
    const pools = draft.state.getState().sheet?.resources ?? []
    const sent = withoutFullPools(character, pools, rules()?.resources ?? [])
    return table.saveCharacterFor(seatId, sent)
  }, 'mine')
  const entryOf = ({ party }: SeenTable) => party.find((each) => each.seatId === seatId)
  const take = (state: SeenTable) => {
    const { character, sheet } = entryOf(state) ?? {}
    if (character?.systemId === systemId && sheet) draft.came({ character, sheet })
  }
  const follow = (state: SeenTable, before?: SeenTable) => {
    if (!before || entryOf(state) !== entryOf(before)) take(state)
    // Others may change it meanwhile. The party is loaded anew after every join.
    if (state.status !== 'online' || entryOf(state)?.isOld) draft.hold(AWAY)
  }
  follow(table.state())
  const leave = table.subscribe(follow)
  return {
    ...draft,
    stop() {
      leave()
      // Once the table plays by other rules, it has no place for this character.
      if (table.state().room?.systemId === systemId) draft.flush()
      draft.hold(AWAY)
    },
  }
}
