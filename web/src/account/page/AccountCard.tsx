import type { ReactNode } from 'react'
import '../../gate/Gate.css'
import './AccountCard.css'

/** The door that all account pages stand in. */
export function AccountCard({ children }: { children: ReactNode }) {
  return (
    <div className="gate">
      <main className="account-card">
        <h1>
          <a href="/">
            <img src="/banner.png" width={1200} height={630} alt="Quorvell" />
          </a>
        </h1>
        {children}
      </main>
      <p className="account-links">
        <a href="/terms">Terms</a> · <a href="/privacy">Privacy</a> · <a href="/help">Help</a>
      </p>
    </div>
  )
}
