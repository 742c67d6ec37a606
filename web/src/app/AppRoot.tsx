// Keeps who the player is, and shows the screen that fits: the gate, the table, or why they are not at it.
import { useCallback, useEffect, useRef, useState } from 'react'
import { travelTime } from '../effects/travelTime.ts'
import { Gate, type SitDown } from '../gate/Gate.tsx'
import { playAttackSound } from '../sound/playAttackSound.ts'
import { type Profile, readProfile, saveProfile } from '../stored/profile.ts'
import { rememberGame } from '../stored/recentGames.ts'
import { seatToken } from '../stored/seatToken.ts'
import { onEffect } from '../table/effects.ts'
import { createTable, type TableHandle } from '../table/handle.ts'
import { relayCodeFromPath } from '../table/relay.ts'
import { TableScreen } from '../table/TableScreen.tsx'
import { autoJoinProfile } from './autoJoin.ts'
import { clearGameUrl, showGameUrl } from './gameUrl.ts'
import { NoticeCard } from './NoticeCard.tsx'

const STAFF_ENDED = 'This session was ended by Quorvell staff'

// One connection a page, whatever React mounts twice; and every attack is heard once.
const table: TableHandle = createTable({ seatToken })
onEffect(({ kind, variant, from, to }) => {
  playAttackSound(kind, { variant, travel: travelTime(kind, from, to) })
})
// Ahead of every screen: a gate reads the address when it opens, and would ask for the closed game again.
table.subscribe(({ status }) => {
  if (status === 'kicked' || status === 'replaced') clearGameUrl()
})

export function AppRoot() {
  const [profile, setProfile] = useState(readProfile)
  const profileNow = useRef(profile)
  const change = useCallback((next: Profile) => {
    profileNow.current = next
    setProfile(next)
    saveProfile(next)
  }, [])

  const status = table.use((state) => state.status)
  const kickReason = table.use((state) => state.kickReason)
  const kickKind = table.use((state) => state.kickKind)
  const seated = table.use((state) => state.me !== null)
  const color = table.use((state) => state.me?.color)

  useEffect(() => {
    const at = autoJoinProfile(profileNow.current, window.location)
    if (at && table.state().status === 'idle') {
      change({ ...at, autoJoin: true, relayCode: relayCodeFromPath() })
      table.join(at)
    }
  }, [change])

  useTableMemory(profileNow)

  useEffect(() => {
    const sentAway = status === 'kicked' || status === 'replaced'
    // So that a reload shows the gate and doesn't push its way back in.
    if (sentAway && profileNow.current.autoJoin) {
      change({ ...profileNow.current, autoJoin: false })
    }
  }, [status, change])

  const sitDown: SitDown = (fields) => {
    const next = {
      ...profileNow.current,
      ...fields,
      autoJoin: true,
      relayCode: relayCodeFromPath(),
    }
    change(next)
    table.join(next)
  }
  const leave = useCallback(() => {
    change({ ...profileNow.current, autoJoin: false })
    table.leave()
  }, [change])
  const changeColor = useCallback(
    async (wanted: string) => {
      // Away from the table there is nobody to ask; the next join brings the colour along.
      const atTable = table.state().status === 'online'
      if (atTable && 'error' in (await table.setColor(wanted))) return
      change({ ...profileNow.current, color: wanted })
    },
    [change],
  )

  const gameEnded = kickKind === 'ended' || kickReason.startsWith(STAFF_ENDED)
  if (status === 'kicked' && gameEnded) {
    return (
      <Gate
        profile={profile}
        table={table}
        notice={kickReason || 'That game was closed.'}
        onSitDown={sitDown}
      />
    )
  }
  if (status === 'kicked' || status === 'replaced') {
    return (
      <NoticeCard
        kind={status}
        reason={kickReason}
        color={color ?? profile.color}
        onRejoin={() => {
          change({ ...profileNow.current, autoJoin: true })
          table.join(profileNow.current)
        }}
        onLeave={leave}
        onColor={changeColor}
      />
    )
  }
  if (seated) return <TableScreen table={table} onLeave={leave} onColor={changeColor} />
  return <Gate profile={profile} table={table} onSitDown={sitDown} />
}

/** The address and the list of recent games follow the table. */
function useTableMemory(profile: { readonly current: Profile }): void {
  const online = table.use((state) => state.status === 'online')
  const id = table.use((state) => state.room?.id ?? '')
  useEffect(() => {
    const { room, players } = table.state()
    if (!online || !id || !room) return
    showGameUrl(id)
    const { rememberPassword, password } = profile.current
    rememberGame({
      id,
      name: room.name || id,
      gm: players.find(({ isGM }) => isGM)?.name ?? null,
      locked: room.hasPassword,
      password: rememberPassword !== false && room.hasPassword ? (password ?? '') : '',
    })
  }, [online, id, profile])
}
