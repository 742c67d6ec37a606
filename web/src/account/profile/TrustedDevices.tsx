import { useEffect, useState } from 'react'
import type { PublicDevice } from '../../../../protocol/accounts.ts'
import { ask, getJson } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { Row, Rows } from '../../ui/Rows.tsx'

const EVERYWHERE =
  'Sign out every other device, and ask for an emailed code on all of them next time?'

/** The browsers that need no mailed code to sign in. */
export function TrustedDevices({ onNotice }: { onNotice: (notice: string) => void }) {
  const [devices, setDevices] = useState<PublicDevice[] | null>(null)
  useEffect(() => {
    getJson('/api/auth/devices').then(
      (answer) => setDevices(answer?.devices ?? []),
      () => {},
    )
  }, [])

  async function forget(ref: string) {
    const answer = await ask('/api/auth/devices/forget', { ref })
    if ('devices' in answer) setDevices(answer.devices)
  }
  async function forgetAll() {
    if (!confirm(EVERYWHERE)) return
    const answer = await ask('/api/auth/devices/forget', { all: true })
    if ('error' in answer) return
    setDevices([])
    onNotice('Every other device is signed out, and will need a code to get back in.')
  }

  return (
    <div className="account-form">
      {devices ? <Devices devices={devices} onForget={forget} /> : <p>Loading…</p>}
      <Button look="remove" onClick={forgetAll}>
        Sign out everywhere else
      </Button>
    </div>
  )
}

function Devices({
  devices,
  onForget,
}: {
  devices: readonly PublicDevice[]
  onForget: (ref: string) => void
}) {
  if (devices.length === 0) {
    return <p>No trusted devices. Every sign-in will ask for an emailed code.</p>
  }
  return (
    <Rows label="Devices you trust">
      {devices.map(({ ref, label, lastSeen, thisOne }) => (
        <Row
          key={ref}
          name={
            <>
              {label}
              {thisOne && <span className="profile-good"> · this one</span>}
            </>
          }
          facts={`last used ${new Date(lastSeen).toLocaleDateString()}`}
        >
          {!thisOne && (
            <Button size="small" aria-label={`Forget ${label}`} onClick={() => onForget(ref)}>
              Forget
            </Button>
          )}
        </Row>
      ))}
    </Rows>
  )
}
