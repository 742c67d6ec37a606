// Where everybody comes in: who you are, and which game.
import { useState } from 'react'
import { isRecord } from '../../../engine/records.ts'
import { serviceUrl } from '../service/address.ts'
import { useAnswer } from '../service/use-answer.ts'
import { ThemeToggle } from '../settings/ThemeToggle.tsx'
import type { TableHandle } from '../table/handle.ts'
import type { Profile } from '../table/profile.ts'
import { Banner } from '../ui/Banner.tsx'
import { Doorway } from '../ui/Doorway.tsx'
import { NewTabLink } from '../ui/NewTabLink.tsx'
import { AppBanner } from './AppBanner.tsx'
import { CommunityCard } from './CommunityCard.tsx'
import { ExploreCards } from './ExploreCards.tsx'
import { GateForm } from './GateForm.tsx'
import type { SitDown } from './sit-down.ts'
import './Gate.css'

export function Gate({
  profile,
  table,
  notice,
  onSitDown,
}: {
  profile: Profile
  table: TableHandle
  notice?: string
  onSitDown: SitDown
}) {
  const [returning] = useState(() => table.state().status === 'connecting')
  const status = useAnswer('/api/status')
  const copyright = isRecord(status) && typeof status.copyright === 'string' && status.copyright
  return (
    <Doorway returning={returning}>
      <div className="gate-columns">
        <main className="gate-card">
          <ThemeToggle />
          <h1>
            <Banner alt="Quorvell — Tabletop roleplaying, hosted by you." />
          </h1>
          <div className="gate-body">
            <p className="gate-where">
              Joining the game at <b>{window.location.host || 'this server'}</b>
            </p>
            {notice && (
              <p className="gate-notice" role="status">
                {notice}
              </p>
            )}
            <GateForm profile={profile} table={table} onSitDown={onSitDown} />
            <p className="gate-small">
              Stuck? <NewTabLink href="/faq">Help & FAQ</NewTabLink> ·{' '}
              <NewTabLink href={serviceUrl('/shop')}>Shop</NewTabLink> ·{' '}
              <NewTabLink href={serviceUrl('/community')}>Forums</NewTabLink> ·{' '}
              <NewTabLink href={serviceUrl('/discord')}>Discord</NewTabLink>
            </p>
            {copyright && <p className="gate-small">{copyright}</p>}
          </div>
        </main>
        <div className="gate-beside">
          <AppBanner />
          <CommunityCard />
          <ExploreCards />
        </div>
      </div>
    </Doorway>
  )
}
