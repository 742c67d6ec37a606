// Signing up, signing in and a forgotten password, on pages of their own: a mail or the desktop app can lead to them.
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { AccountConfig, PublicAccount } from '../../../../protocol/accounts.ts'
import { getJson } from '../../service/post-json.ts'
import { Entrance, EntranceTabs } from '../forms/Entrance.tsx'
import { ResetPasswordForm } from '../forms/ResetPasswordForm.tsx'
import { handleEmailLink } from '../mailed-links.ts'
import { accountPage, appCode, cameFrom, dropQuery } from '../page-address.ts'
import { AccountCard } from './AccountCard.tsx'
import { AppHandBack } from './AppHandBack.tsx'
import { ForgotPasswordView } from './ForgotPasswordView.tsx'

const PATHS = { register: '/sign-up', signin: '/sign-in', forgot: '/forgotten-password' } as const

type View = keyof typeof PATHS

function viewOfAddress(): View {
  const { pathname } = location
  return pathname === PATHS.forgot ? 'forgot' : pathname === PATHS.signin ? 'signin' : 'register'
}

const NO_CONFIG = 'unreachable'

export function AccountPage() {
  const [config, setConfig] = useState<AccountConfig | typeof NO_CONFIG | null>(null)
  const [view, setView] = useState(viewOfAddress)
  /** Of a mailed link to set a new password, until one is set. */
  const [reset, setReset] = useState(() => new URLSearchParams(location.search).get('reset'))
  const [account, setAccount] = useState<PublicAccount | null>(null)
  const [notice, setNotice] = useState('')
  const [login, setLogin] = useState('')

  const start = useEffectEvent(async () => {
    const found = await getJson('/api/auth/config')
    if (!found?.enabled) return setConfig(found ?? NO_CONFIG)
    if (reset) dropQuery()
    else {
      const link = await handleEmailLink()
      if (link && 'forgot' in link) setView('forgot')
      else if (link) setNotice(link.message)
      const entered = link && 'signedIn' in link ? link.account : null
      setAccount((await getJson('/api/auth/me'))?.account ?? entered)
    }
    setConfig(found)
  })
  const started = useRef(false)
  useEffect(() => {
    // While the page is worked on, React runs effects twice, and a mailed token is good for one use.
    if (started.current) return
    started.current = true
    start().catch(() => setConfig(NO_CONFIG))
  }, [])

  useEffect(() => {
    const follow = () => setView(viewOfAddress())
    window.addEventListener('popstate', follow)
    return () => window.removeEventListener('popstate', follow)
  }, [])

  function show(next: View, words = '') {
    setView(next)
    setNotice(words)
    const path = PATHS[next]
    if (location.pathname !== path) history.pushState(null, '', accountPage(path))
  }

  if (!config) {
    return (
      <p className="waiting" role="status">
        One moment…
      </p>
    )
  }
  if (config === NO_CONFIG || !config.enabled) {
    return (
      <AccountCard>
        <div className="account-face">
          <h2 className="name">Accounts aren’t on here</h2>
          <p>
            {config === NO_CONFIG
              ? 'This server could not be reached. Try again in a moment.'
              : 'This server runs without accounts — you can still join any game you have the address for.'}
          </p>
          <a className="button" href="/">
            Back to the games
          </a>
        </div>
      </AccountCard>
    )
  }
  const siteKey = config.captchaSiteKey
  if (reset) {
    return (
      <AccountCard>
        <div className="account-face">
          <h2 className="name">Set a new password</h2>
          <ResetPasswordForm
            config={config}
            token={reset}
            siteKey={siteKey}
            onDone={({ username }) => {
              setReset(null)
              setLogin(username)
              show('signin', 'Your password is set. Sign in with it to carry on.')
            }}
          />
        </div>
      </AccountCard>
    )
  }
  if (account) return <SignedInFace account={account} />
  if (view === 'forgot') {
    return (
      <AccountCard>
        <ForgotPasswordView notice={notice} siteKey={siteKey} onBack={() => show('signin')} />
      </AccountCard>
    )
  }
  return (
    <AccountCard>
      <EntranceTabs way={view} onWay={show} />
      <Entrance way={view} config={config} notice={notice} login={login} onEnter={setAccount}>
        No account is needed to play — you can <a href="/">join a game as a guest</a>.
      </Entrance>
    </AccountCard>
  )
}

function SignedInFace({ account: { username } }: { account: PublicAccount }) {
  const [code] = useState(appCode)
  const [from] = useState(cameFrom)
  return (
    <AccountCard>
      <div className="account-face">
        <h2 className="name">You’re signed in</h2>
        <p>
          Signed in as <b>{username}</b>.
        </p>
        {code && <AppHandBack code={code} username={username} />}
        {from && (
          <a className="button" data-look="main" href={from}>
            Go on where you were
          </a>
        )}
        <a className="button" data-look={code || from ? undefined : 'main'} href="/">
          Go to the games
        </a>
      </div>
    </AccountCard>
  )
}
