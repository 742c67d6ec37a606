import type { ReactNode } from 'react'
import type { AccountConfig, PublicAccount } from '../../../protocol/accounts.ts'
import { Button } from '../ui/Button.tsx'
import { Modal } from '../ui/Modal.tsx'
import { Entrance, EntranceTabs, type Way } from './forms/Entrance.tsx'
import { ResetPasswordForm } from './forms/ResetPasswordForm.tsx'
import { ProfilePanel } from './profile/ProfilePanel.tsx'
import '../ui/Dialog.css'

/**
 * What the dialog shows: "forgot" is the way to the page for a forgotten password, `addressFor` the profile at the
 * billing address, which another page needs, and `login` is whose password was just set.
 */
export type Face =
  Way | 'forgot' | 'profile' | { addressFor: string | null } | { reset: string } | { login: string }

interface Props {
  face: Face
  config: AccountConfig
  account: PublicAccount | null
  notice: string
  /** Null closes it. */
  onFace: (face: Face | null) => void
  onNotice: (notice: string) => void
  onEnter: (account: PublicAccount, verificationSent?: boolean) => void
  onAccount: (account: PublicAccount) => void
  onSignOut: () => void
}

export function AccountDialog(props: Props) {
  const { face, onFace } = props
  const close = () => onFace(null)
  const { head, body } = drawn(props)
  return (
    <Modal
      className="dialog"
      aria-label={isProfile(face) ? 'Your profile' : 'Account'}
      onClose={close}
    >
      <header>
        {head}
        <Button look="quiet" size="icon" aria-label="Close" onClick={close}>
          ✕
        </Button>
      </header>
      <div className="dialog-body">{body}</div>
    </Modal>
  )
}

const isAddress = (face: Face) => typeof face === 'object' && 'addressFor' in face
const isProfile = (face: Face) => face === 'profile' || isAddress(face)

function drawn(props: Props): { head: ReactNode; body: ReactNode } {
  const { face, config, account, notice, onFace, onNotice, onEnter, onAccount, onSignOut } = props
  if (isProfile(face)) {
    return {
      head: <h2 className="name">{account?.username}</h2>,
      body: account && (
        <ProfilePanel
          account={account}
          config={config}
          atAddress={isAddress(face)}
          from={isAddress(face) ? face.addressFor : null}
          onNotice={onNotice}
          onSignOut={onSignOut}
          onAccount={onAccount}
        />
      ),
    }
  }
  if (typeof face === 'object' && 'reset' in face) {
    return {
      head: <h2 className="name">Set a new password</h2>,
      body: (
        <ResetPasswordForm
          config={config}
          token={face.reset}
          siteKey={config.captchaSiteKey}
          onDone={({ username }) => {
            onNotice('Your password is set. Sign in with it to carry on.')
            onFace({ login: username })
          }}
        />
      ),
    }
  }
  const way = face === 'register' ? 'register' : 'signin'
  return {
    head: <EntranceTabs way={way} onWay={onFace} />,
    body: (
      <Entrance
        way={way}
        config={config}
        notice={notice}
        login={typeof face === 'object' ? face.login : ''}
        startForgot={face === 'forgot'}
        onEnter={onEnter}
      >
        No account needed to play — you can close this and take a seat as a Guest.
      </Entrance>
    ),
  }
}
