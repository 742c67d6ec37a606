import { type ReactNode, useState } from 'react'
import type { AccountConfig, PublicAccount } from '../../../../protocol/accounts.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { TierTag } from '../../ui/Tag.tsx'
import { BillingAddressForm } from './BillingAddressForm.tsx'
import { ChangeEmailForm } from './ChangeEmailForm.tsx'
import { ChangePasswordForm } from './ChangePasswordForm.tsx'
import { ResendConfirmation } from './ResendConfirmation.tsx'
import { RevealEmail } from './RevealEmail.tsx'
import { SubscriptionSection } from './SubscriptionSection.tsx'
import { TrustedDevices } from './TrustedDevices.tsx'
import { YourDataSection } from './YourDataSection.tsx'
import './ProfilePanel.css'

/** Everything that people see and change about their own account. */
export function ProfilePanel({
  account,
  config,
  atAddress = false,
  from = null,
  onNotice,
  onSignOut,
  onAccount,
}: {
  account: PublicAccount
  config: Pick<AccountConfig, 'persistent'>
  /** Whoever comes for their billing address finds it open. */
  atAddress?: boolean
  /** The page that sent them, to which they go back. */
  from?: string | null
  /** Also tells whoever shows this panel. */
  onNotice: (notice: string) => void
  onSignOut: () => void
  onAccount: (account: PublicAccount) => void
}) {
  const [notice, setNotice] = useState('')

  async function setMarketing(optIn: boolean) {
    const answer = await ask('/api/auth/marketing', { optIn })
    if ('error' in answer) return setNotice(answer.error)
    onAccount(answer.account)
    setNotice(
      answer.account.marketingOptIn
        ? 'We’ll email you about new features.'
        : 'No more marketing email.',
    )
  }

  return (
    <div className="profile">
      <dl>
        <dt>Membership</dt>
        <dd>
          <TierTag tier={account.tier} />
        </dd>
        <dt>Email</dt>
        <dd>
          <RevealEmail masked={account.email} />{' '}
          {account.emailVerified ? (
            <span className="profile-good">· confirmed</span>
          ) : (
            <span className="hint">· not confirmed yet</span>
          )}
        </dd>
      </dl>
      <CheckBox
        label="Email me occasionally about new features."
        checked={account.marketingOptIn === true}
        onChange={setMarketing}
      />
      {!account.emailVerified && (
        <ResendConfirmation
          onDone={(line) => {
            setNotice(line)
            onNotice(line)
          }}
        />
      )}
      <p role="status">{notice}</p>
      <div>
        <Section title="Subscription" open={!atAddress}>
          <SubscriptionSection account={account} onAccount={onAccount} onNotice={setNotice} />
        </Section>
        <Section
          title="Billing address"
          beside={!account.hasAddress && ' · not set'}
          open={atAddress}
        >
          {from && account.hasAddress && (
            <p>
              <a className="button" data-look="main" href={from}>
                Go on where you were
              </a>
            </p>
          )}
          <BillingAddressForm account={account} onAccount={onAccount} onNotice={setNotice} />
        </Section>
        <Section title="Change password">
          <ChangePasswordForm onNotice={setNotice} onAccount={onAccount} />
        </Section>
        <Section
          title="Change email address"
          beside={account.pendingEmail && ' · waiting for confirmation'}
        >
          <ChangeEmailForm
            pending={account.pendingEmail}
            ownsByEmail={account.ownsByEmail === true}
            onNotice={setNotice}
          />
        </Section>
        <Section title="Devices you trust">
          <TrustedDevices onNotice={setNotice} />
        </Section>
        <Section title="Your data">
          <YourDataSection account={account} onGone={onSignOut} onNotice={setNotice} />
        </Section>
      </div>
      {!config.persistent && (
        <p className="hint">Preview: this account is kept only until the server restarts.</p>
      )}
      <Button onClick={onSignOut}>Sign out</Button>
    </div>
  )
}

function Section({
  title,
  beside,
  open = false,
  children,
}: {
  title: string
  beside?: ReactNode
  open?: boolean
  children: ReactNode
}) {
  return (
    <details className="profile-section" open={open}>
      <summary>
        {title}
        {beside && <small>{beside}</small>}
      </summary>
      <div>{children}</div>
    </details>
  )
}
