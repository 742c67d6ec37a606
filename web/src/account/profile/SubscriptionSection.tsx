import { useState } from 'react'
import type { IsoTime, PublicAccount, PublicSubscription } from '../../../../protocol/accounts.ts'
import { serviceUrl } from '../../service/address.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { NewTabLink } from '../../ui/NewTabLink.tsx'
import { TierTag } from '../../ui/Tag.tsx'
import { useAsked } from '../../ui/use-asked.ts'
import { FormProblem } from '../forms/FormProblem.tsx'
import { openBillingPage } from './billing-page.ts'
import { reloadAccount } from './reload-account.ts'

const day = new Intl.DateTimeFormat(undefined, { day: 'numeric', month: 'long', year: 'numeric' })
const dateOf = (time: IsoTime | null) =>
  time ? day.format(new Date(time)) : 'the end of the period'

/** The membership: what it is, how it is paid, and how it ends. */
export function SubscriptionSection({
  account,
  onAccount,
  onNotice,
}: {
  account: PublicAccount
  onAccount: (account: PublicAccount) => void
  onNotice: (notice: string) => void
}) {
  // Staff may have taken back what would run on.
  const subscription = account.tier === 'free' ? null : account.subscription
  const runs = subscription?.status === 'active'
  const ends =
    subscription?.status === 'ending' || (runs && subscription.given && subscription.until)
  if (ends && subscription.tier === account.tier) {
    return (
      <>
        <p>
          Your <TierTag tier={subscription.tier} /> membership is set to end.
        </p>
        <p>
          It stays exactly as it is until <b>{dateOf(subscription.until)}</b>, and nothing you have
          made goes anywhere. There is nothing else to do.
        </p>
        <ComingBack {...subscription} />
      </>
    )
  }
  if (runs && !subscription.given) {
    const { tier, renews } = subscription
    return (
      <>
        <p>
          {tier === account.tier ? 'You’re on' : 'You also have'} <TierTag tier={tier} />
          {renews && ` · renews ${dateOf(renews)}`}
        </p>
        <ComingBack {...subscription} />
        <Renewal renews={renews} onAccount={onAccount} onNotice={onNotice} />
      </>
    )
  }
  return (
    <p>
      You’re on <TierTag tier={account.tier} />.{' '}
      <a href={serviceUrl('/shop')}>See what a membership adds</a>.
    </p>
  )
}

/** What they had before they bought another one, and have paid for longer. */
function ComingBack({ next }: Pick<PublicSubscription, 'next'>) {
  if (!next) return null
  return (
    <p>
      When it ends you have <TierTag tier={next.tier} /> again
      {next.until && ` until ${dateOf(next.until)}`}.
    </p>
  )
}

function Renewal({
  renews,
  onAccount,
  onNotice,
}: {
  renews: IsoTime | null
  onAccount: (account: PublicAccount) => void
  onNotice: (notice: string) => void
}) {
  const [step, setStep] = useState<'choose' | 'cancel' | 'pay'>('choose')
  /** The billing page, when the browser let no window be opened for it. */
  const [blocked, setBlocked] = useState('')
  const { busy, problem, ask: during } = useAsked()
  const choose = () => setStep('choose')

  async function stopRenewing() {
    const answer = await during(() =>
      ask('/api/shop/cancel', {}, 'That didn’t work. Nothing has changed.'),
    )
    if ('error' in answer) return
    choose()
    await reloadAccount(onAccount)
    onNotice(answer.message || 'Your membership won’t renew.')
  }

  async function openBilling() {
    setBlocked('')
    const instead = await during(openBillingPage)
    choose()
    setBlocked(instead.blocked ?? '')
  }

  return (
    <>
      <FormProblem>{problem}</FormProblem>
      {step === 'cancel' && (
        <>
          <p>
            This stops the next payment. Your membership carries on exactly as it is until{' '}
            <b>{dateOf(renews)}</b> — we don’t give refunds, and we don’t take back days you’ve paid
            for. Nothing you’ve made is deleted.
          </p>
          <div className="profile-actions">
            <Button look="danger" off={busy} onClick={stopRenewing}>
              {busy ? 'Stopping…' : 'Yes, stop it renewing'}
            </Button>
            <Button off={busy} onClick={choose}>
              Keep my membership
            </Button>
          </div>
        </>
      )}
      {step === 'pay' && (
        <>
          <p>
            This opens <b>Paddle’s</b> billing page in a separate window. Paddle takes the payments
            and holds your card — we never see it, which is why changing it happens there and not
            here. Quorvell stays open behind it.
          </p>
          <div className="profile-actions">
            <Button off={busy} onClick={openBilling}>
              {busy ? 'Opening…' : 'Open Paddle’s billing page'}
            </Button>
            <Button look="quiet" off={busy} onClick={choose}>
              Not now
            </Button>
          </div>
        </>
      )}
      {step === 'choose' && (
        <div className="profile-actions">
          <Button onClick={() => setStep('pay')}>Update payment method</Button>
          <Button look="remove" onClick={() => setStep('cancel')}>
            Cancel subscription
          </Button>
        </div>
      )}
      {step !== 'cancel' && blocked && (
        <p>
          Your browser blocked the window.{' '}
          <NewTabLink href={blocked}>Open Paddle’s billing page</NewTabLink>.
        </p>
      )}
    </>
  )
}
