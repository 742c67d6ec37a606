import { CopyButton } from '../../ui/CopyButton.tsx'
import { thisHost } from '../relay.ts'

const isOwnComputer = (host: string) =>
  host === 'localhost' || host.startsWith('127.') || host === '[::1]'

export function InviteSection({ hasPassword }: { hasPassword: boolean }) {
  const { hostname, protocol } = window.location
  const address = thisHost()
  return (
    <section>
      <h2 className="label">Invite players</h2>
      {isOwnComputer(hostname) ? (
        <p>
          This page is open on the host’s own computer, so its address only works here. Give players
          the address shown in the launcher, or your tunnel link.
        </p>
      ) : (
        <div className="sidebar-line">
          <code>{address}</code>
          <CopyButton text={`${protocol}//${address}`}>Copy link</CopyButton>
        </div>
      )}
      {hasPassword && <p>Players will also need the table password.</p>}
    </section>
  )
}
