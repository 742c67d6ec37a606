import { CopyButton } from '../../ui/CopyButton.tsx'

const isOwnComputer = (host: string) =>
  host === 'localhost' || host.startsWith('127.') || host === '[::1]'

export function InviteSection({ hasPassword }: { hasPassword: boolean }) {
  const { hostname, host, origin } = window.location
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
          <code>{host}</code>
          <CopyButton text={origin}>Copy link</CopyButton>
        </div>
      )}
      {hasPassword && <p>Players will also need the table password.</p>}
    </section>
  )
}
