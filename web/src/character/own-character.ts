// The seat's own character at one table: asked for at every join, and followed while others change it.
import type { PackFile } from '../sheet/pack-file.ts'
import { localCharacter, unsavedCharacter } from '../stored/local-character.ts'
import type { TableHandle } from '../table/handle.ts'
import type { TableState } from '../table/types.ts'
import { createDraft } from './draft.ts'
import { withoutFullPools } from './full-pools.ts'
import type { Followed } from './use-followed.ts'

export const AWAY = 'Not connected to the table.'
const RETRY_MS = 2000

/** As much of a table as a character hears of. */
export interface SeenTable extends Pick<TableState, 'status' | 'session' | 'characterPush'> {
  room: { systemId: string | null } | null
  roomId: string
  me: { id: string } | null
}

interface Table extends Pick<TableHandle, 'saveCharacter'> {
  state(): SeenTable
  subscribe(listener: (state: SeenTable, before: SeenTable) => void): () => void
}

/** `rules` answers the game system once it is loaded. */
export function followOwnCharacter(
  table: Table,
  systemId: string,
  rules: () => PackFile | null,
): Followed {
  const draft = createDraft((character, fresh) => {
    const pools = draft.state.getState().sheet?.resources ?? []
    const sent = withoutFullPools(character, pools, rules()?.resources ?? [])
    return table.saveCharacter(sent, { fresh })
  })
  let timer: ReturnType<typeof setTimeout> | undefined
  let asked = 0
  /** What the server made where it had none; it must not take the place of the copy kept here. */
  let blank: unknown = null

  /** The server's copy comes first after a join: somebody may have changed it meanwhile. */
  async function ask(): Promise<void> {
    clearTimeout(timer)
    draft.hold(AWAY)
    if (table.state().status !== 'online') return
    const asking = ++asked
    const kept = localCharacter.read(systemId)
    const answer = await table.saveCharacter(null)
    if (asking !== asked) return
    if ('error' in answer) {
      draft.state.setState({ error: answer.error })
      timer = setTimeout(ask, RETRY_MS)
      return
    }
    const { character, created } = answer
    const restored = created && kept ? await table.saveCharacter({ ...character, ...kept }) : answer
    if (asking !== asked) return
    const refused = 'error' in restored
    if (refused) blank = character
    draft.came(refused ? answer : restored)
    draft.state.setState({ error: refused ? restored.error : '' })
  }

  const goAway = () => {
    // Once the table plays by other rules, it has no place for this character.
    if (table.state().room?.systemId === systemId) draft.flush()
    draft.hold(AWAY)
  }
  const { roomId, me } = table.state()
  const seat = [roomId, me?.id, systemId].join('/')
  // A phone may have thrown the page away before it had a line again.
  const left = unsavedCharacter.read(seat)
  if (left) draft.takeUp(left)
  const forget = draft.state.subscribe(({ character }, before) => {
    if (character && character !== before.character && character !== blank) {
      localCharacter.write(systemId, character)
    }
    unsavedCharacter.keep(seat, draft.unsaved())
  })
  const leave = table.subscribe(({ characterPush, session, status }, before) => {
    if (characterPush !== before.characterPush && characterPush?.character.systemId === systemId) {
      draft.came(characterPush)
    }
    if (session !== before.session) ask()
    else if (status !== 'online' && before.status === 'online') goAway()
  })
  ask()

  return {
    ...draft,
    stop() {
      clearTimeout(timer)
      asked++
      leave()
      goAway()
      forget()
    },
  }
}
