import type { RoomChanges, RoomView } from '../../../protocol/index.ts'
import type { TableOptions } from './TableOptionsForm.tsx'

/** What the settings form shows of a running table. Its name and password have fields of their own. */
export type LiveSettings = Required<Omit<TableOptions, 'name' | 'password'>>

export function liveSettings(room: RoomView): LiveSettings {
  const { systemId, awaited, maxPlayers, listed, shareContent, shared } = room
  return {
    // What is played meanwhile can be chosen then, to stay with it.
    systemId: awaited?.systemId ?? systemId ?? '',
    maxPlayers,
    listed,
    shareContent,
    shared: shared.map(({ id }) => id),
  }
}

/** Only what differs is sent: the table is told of every setting that arrives. */
export function changedSettings(before: LiveSettings, after: TableOptions): RoomChanges {
  const { systemId, maxPlayers, listed, shareContent, shared = [] } = after
  // What was lent is taken back with the sharing.
  const lends = shareContent && shared.join() !== before.shared.join()
  return {
    ...(systemId !== before.systemId && { systemId }),
    ...(maxPlayers !== before.maxPlayers && { maxPlayers }),
    ...(listed !== before.listed && { listed }),
    ...(shareContent !== before.shareContent && { shareContent }),
    ...(lends && { shared }),
  }
}
