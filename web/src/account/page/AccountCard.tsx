import type { ReactNode } from 'react'
import { Banner } from '../../ui/Banner.tsx'
import { Doorway } from '../../ui/Doorway.tsx'
import './AccountCard.css'

/** The door that all account pages stand in. */
export function AccountCard({ children }: { children: ReactNode }) {
  return (
    <Doorway>
      <main className="account-card">
        <h1>
          <a href="/">
            <Banner alt="Quorvell" />
          </a>
        </h1>
        {children}
      </main>
      <p className="account-links">
        <a href="/terms">Terms</a> · <a href="/privacy">Privacy</a> · <a href="/help">Help</a>
      </p>
    </Doorway>
  )
}
