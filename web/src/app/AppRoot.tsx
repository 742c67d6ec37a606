// Shows the screen that fits: the gate, the table, or why the player isn't at it any more.
import { useState } from 'react'
import { travelTime } from '../fx/travel-time.ts'
import { Gate } from '../gate/Gate.tsx'
import { TableScreen } from '../screen/TableScreen.tsx'
import { playAttackSound } from '../sound/play-attack-sound.ts'
import { shouldShowSplash } from '../splash/splash-seen.ts'
import { onFx } from '../table/fx.ts'
import { useProfile } from '../table/profile.ts'
import { NoticeCard } from './NoticeCard.tsx'
import { OpeningSplash } from './OpeningSplash.tsx'
import { changeColor, leave, rejoin, sitDown, table } from './seat.ts'

const STAFF_ENDED = 'This session was ended by Quorvell staff'

// Every attack is heard once, however many maps are drawn.
onFx(({ kind, variant, from, to }) => {
  playAttackSound(kind, { variant, travel: travelTime(kind, from, to) })
})

export function AppRoot() {
  const profile = useProfile()
  // Who is on the way back to their table isn't held up.
  const [greets] = useState(() => shouldShowSplash() && table.state().status === 'idle')
  const status = table.use((state) => state.status)
  const kickReason = table.use((state) => state.kickReason)
  const kickKind = table.use((state) => state.kickKind)
  const seated = table.use((state) => state.me !== null)

  const gameEnded = kickKind === 'ended' || kickReason.startsWith(STAFF_ENDED)
  if (status === 'kicked' && gameEnded) {
    const notice = kickReason || 'That game was closed.'
    return <Gate profile={profile} table={table} notice={notice} onSitDown={sitDown} />
  }
  if (status === 'kicked' || status === 'replaced') {
    return (
      <NoticeCard
        kind={status}
        reason={kickReason}
        color={profile.color}
        onRejoin={rejoin}
        onLeave={leave}
        onColor={changeColor}
      />
    )
  }
  if (seated) return <TableScreen table={table} onLeave={leave} onColor={changeColor} />
  return (
    <>
      <Gate profile={profile} table={table} onSitDown={sitDown} />
      {greets && status === 'idle' && <OpeningSplash />}
    </>
  )
}
