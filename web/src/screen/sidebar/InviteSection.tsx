import { isRecord } from '../../../../engine/records.ts'
import { isOwnComputer } from '../../service/address.ts'
import { thisHost } from '../../service/relay.ts'
import { useAnswer } from '../../service/use-answer.ts'
import { CopyButton } from '../../ui/CopyButton.tsx'

export function InviteSection({ hasPassword }: { hasPassword: boolean }) {
  return (
    <section>
      <h2 className="label">Invite players</h2>
      {isOwnComputer() ? (
        <>
          <p>
            This page is open on the host’s own computer, so its address only works here. Give
            players the address shown in the launcher, or your tunnel link.
          </p>
          <HomeNetwork />
        </>
      ) : (
        <Address link={`${window.location.protocol}//${thisHost()}`} />
      )}
      {hasPassword && <p>Players will also need the table password.</p>}
    </section>
  )
}

/** The server tells its own computer alone where others find it. */
function HomeNetwork() {
  const status = useAnswer('/api/status')
  const [link] = isRecord(status) && Array.isArray(status.lan) ? status.lan : []
  if (typeof link !== 'string') return null
  return (
    <>
      <p>In your home network, players can open:</p>
      <Address link={link} />
    </>
  )
}

function Address({ link }: { link: string }) {
  return (
    <div className="sidebar-line">
      <code>{link.replace(/^https?:\/\//, '')}</code>
      <CopyButton text={link}>Copy link</CopyButton>
    </div>
  )
}
