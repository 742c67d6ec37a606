import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { isRecord } from '../../../engine/records.ts'
import { COLOR_PATTERN } from '../../../protocol/index.ts'
import { readJson, store } from '../stored/storage.ts'
import { keepInTab, readOfTab } from '../stored/this-tab.ts'
import { seatColours } from '../ui/seat-colour.ts'
import type { JoinProfile } from './types.ts'

const KEY = 'quorvell:me'

/** Who this player is, and where they last sat. */
export interface Profile extends JoinProfile {
  /** Sit down again at the next visit, without a gate. */
  autoJoin: boolean
  rememberPassword?: boolean
  /** The code of the relayed game, when the last table was one. */
  relayCode: string | null
}

export function readProfile(): Profile {
  const stored = record(readJson(KEY))
  // Another tab may have written it, and sit at another table.
  const kept = stored.ofTab ? record(readJson(KEY, readOfTab) ?? stored) : stored
  const { name, room, color, systemId } = kept
  return {
    name: typeof name === 'string' ? name : '',
    room: typeof room === 'string' && room ? room : 'table-1',
    color: typeof color === 'string' && COLOR_PATTERN.test(color) ? color : anyColour(),
    autoJoin: kept.autoJoin === true,
    systemId: typeof systemId === 'string' ? systemId : '',
    relayCode: typeof kept.relayCode === 'string' ? kept.relayCode : null,
  }
}

function anyColour(): string {
  return seatColours[Math.floor(Math.random() * seatColours.length)] ?? '#d4a932'
}

/** The table's password is never kept with it. */
function saveProfile({ password: _password, ...kept }: Profile): void {
  const written = JSON.stringify({ ...kept, ofTab: true })
  keepInTab(KEY, written)
  store(KEY, written)
}

const record = (value: unknown) => (isRecord(value) ? value : {})

/** One for the page. */
const own = createStore<Profile>(() => readProfile())
export const getProfile = own.getState
export const useProfile = () => useStore(own)

export function updateProfile(change: Partial<Profile>): Profile {
  const next = { ...getProfile(), ...change }
  own.setState(next)
  saveProfile(next)
  return next
}
