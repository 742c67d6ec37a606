import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { same } from '../../../engine/same.ts'
import type { AccountConfig, PublicAccount } from '../../../protocol/accounts.ts'
import type { ServiceReads } from '../../../protocol/service.ts'
import { ask, getJson, postJson } from '../service/post-json.ts'
import { Button } from '../ui/Button.tsx'
import { LatePanel } from '../ui/LatePanel.tsx'
import { late } from '../ui/late.tsx'
import { NewTabLink } from '../ui/NewTabLink.tsx'
import { TierTag } from '../ui/Tag.tsx'
import type { Face } from './AccountDialog.tsx'
import { arrive } from './arrive.ts'
import { accountPage } from './page-address.ts'
import './AccountBar.css'

export type OnAccount = (account: PublicAccount | null, config: AccountConfig) => void

const AccountDialog = late(async () => (await import('./AccountDialog.tsx')).AccountDialog)

/** Who is signed in to the service. Where nobody can have an account, nothing of it is seen. */
export function AccountBar({ onAccount }: { onAccount: OnAccount }) {
  const [config, setConfig] = useState<AccountConfig | null>(null)
  const [account, setAccount] = useState<PublicAccount | null>(null)
  const [face, setFace] = useState<Face | null>(null)
  const [notice, setNotice] = useState('')

  const start = useEffectEvent(async () => {
    const found = await getJson('/api/auth/config')
    if (!found) return
    onAccount(null, found)
    const arrival = await arrive(found)
    // Not before, or everybody would be a guest for a moment.
    setConfig(found)
    setNotice(arrival.notice)
    setFace(arrival.open)
    setAccount(arrival.account)
    if (arrival.account) onAccount(arrival.account, found)
  })
  const started = useRef(false)
  useEffect(() => {
    // While the page is worked on, React runs effects twice, and a mailed token is good for one use.
    if (started.current) return
    started.current = true
    // Without an answer there is nothing to sign in to.
    start().catch(() => {})
  }, [])

  // The shop and the forum open beside this page, and what is bought or cancelled there holds here too.
  const comeBack = useEffectEvent(async () => {
    if (!account) return
    const answer: ServiceReads['/api/auth/me'] | null = await fetch('/api/auth/me')
      .then((response) => response.json())
      .catch(() => null)
    // Something on the way may have answered in the service's place, and knows nobody.
    if (answer?.account !== undefined) takeOver(account, answer.account)
  })
  const takeOver = useEffectEvent((asked: PublicAccount, now: PublicAccount | null) => {
    // Something may have been changed here meanwhile, and that is newer.
    if (!config || account !== asked || same(now, asked)) return
    if (!now) setFace(null)
    setAccount(now)
    onAccount(now, config)
  })
  useEffect(() => {
    addEventListener('focus', comeBack)
    return () => removeEventListener('focus', comeBack)
  }, [])

  if (!config?.enabled) return null

  const show = (now: PublicAccount | null) => {
    setAccount(now)
    onAccount(now, config)
  }
  const enter = (entered: PublicAccount, verificationSent = false) => {
    show(entered)
    setFace(null)
    setNotice(verificationSent ? confirmationSent(entered, config) : '')
  }
  const signOut = async () => {
    // Whatever is answered, but without an answer everything stays as it is.
    if (!(await postJson('/api/auth/logout', {}).catch(() => null))) return
    show(null)
    setFace(null)
    setNotice('')
  }
  const agree = async () => {
    const answer = await ask('/api/auth/terms', { accept: true })
    if (!('error' in answer)) show(answer.account)
  }

  const { termsVersion } = config
  const newTerms = account && termsVersion && account.terms?.version !== termsVersion
  return (
    <>
      <section className="account-bar" aria-label="Account">
        {account ? (
          <div>
            <p>
              <b>{account.username}</b> <TierTag tier={account.tier} />
            </p>
            <Button size="small" onClick={() => setFace('profile')}>
              View profile
            </Button>
            <Button size="small" look="quiet" onClick={signOut}>
              Sign out
            </Button>
          </div>
        ) : (
          <div>
            <p>
              Playing as a <TierTag tier="guest" />
            </p>
            <a
              className="button"
              data-look="second"
              data-size="small"
              href={accountPage('/sign-up')}
            >
              Create account
            </a>
            <a
              className="button"
              data-look="quiet"
              data-size="small"
              href={accountPage('/sign-in')}
            >
              Sign in
            </a>
          </div>
        )}
        <p role="status">{notice}</p>
        {newTerms && (
          <div>
            <p>
              We’ve updated our <NewTabLink href="/terms">Terms</NewTabLink> and{' '}
              <NewTabLink href="/privacy">Privacy Policy</NewTabLink>.
            </p>
            <Button size="small" onClick={agree}>
              I agree
            </Button>
          </div>
        )}
      </section>
      {face && (
        <LatePanel seated={false}>
          <AccountDialog
            face={face}
            config={config}
            account={account}
            notice={notice}
            onFace={setFace}
            onNotice={setNotice}
            onEnter={enter}
            onAccount={setAccount}
            onSignOut={signOut}
          />
        </LatePanel>
      )}
    </>
  )
}

function confirmationSent({ email }: PublicAccount, { persistent }: AccountConfig): string {
  const where = persistent
    ? 'Until email is connected, it’s in the outbox folder on the server.'
    : 'Preview: it’s printed in the server window instead of emailed.'
  return `We sent a confirmation link to ${email}. (${where})`
}
