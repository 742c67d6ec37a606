import type { ReactNode } from 'react'
import type { AccountConfig, PublicAccount } from '../../../../protocol/accounts.ts'
import { Tabs } from '../../ui/Tabs.tsx'
import { RegisterForm } from './RegisterForm.tsx'
import { SignInForm } from './SignInForm.tsx'

export type Way = 'register' | 'signin'

const PANEL = 'account-entrance'

export function EntranceTabs({ way, onWay }: { way: Way; onWay: (way: Way) => void }) {
  return (
    <Tabs
      label="Account"
      panel={PANEL}
      tabs={[
        { key: 'register', name: 'Create account' },
        { key: 'signin', name: 'Sign in' },
      ]}
      selected={way}
      onSelect={onWay}
    />
  )
}

/** What the tabs turn over: the way in for newcomers, and the one for whoever has an account. */
export function Entrance({
  way,
  config,
  notice,
  login = '',
  startForgot = false,
  onEnter,
  children,
}: {
  way: Way
  config: AccountConfig
  notice: string
  /** What to begin signing in with. */
  login?: string
  startForgot?: boolean
  onEnter: (account: PublicAccount, verificationSent?: boolean) => void
  /** That nobody needs an account, and where to go without one. */
  children: ReactNode
}) {
  const siteKey = config.captchaSiteKey
  return (
    <div id={PANEL} className="entrance" role="tabpanel" aria-label="Account">
      {notice && (
        <p className="account-notice" role="status">
          {notice}
        </p>
      )}
      {way === 'register' ? (
        <RegisterForm config={config} siteKey={siteKey} onDone={onEnter} />
      ) : (
        <SignInForm
          initialLogin={login}
          siteKey={siteKey}
          startForgot={startForgot}
          onDone={onEnter}
        />
      )}
      <p className="entrance-note">
        {children}
        {!config.persistent &&
          ' Accounts are a preview on this server: they’re kept only until it restarts.'}
      </p>
    </div>
  )
}
