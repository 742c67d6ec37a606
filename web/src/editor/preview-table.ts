// Stands where a sheet expects its table. Nobody rolls here: the dice are the server's, at a table.
import type { PlayerRecord } from '../../../protocol/index.ts'
import type { SheetTable } from '../sheet/types.ts'
import { START } from '../table/state.ts'

const me: PlayerRecord = {
  id: 'preview',
  name: '',
  color: '#d4a932',
  isGM: true,
  coGM: false,
  online: true,
  presence: 'online',
  character: null,
  portrait: null,
  tier: 'guest',
}
const state = { ...START, me, roomId: 'preview' }

const refuse = async () => ({ error: 'Rolls are made at the table — this is a preview.' })

export const previewTable: SheetTable = {
  use: (select) => select(state),
  subscribe: () => () => {},
  rollCharacter: refuse,
  rollAbilityScores: refuse,
  characterAction: refuse,
  addEffectToSelf: refuse,
  removeEffect: refuse,
}
