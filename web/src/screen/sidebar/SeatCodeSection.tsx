import { useState } from 'react'
import { seatToken } from '../../stored/seat-token.ts'
import { Button } from '../../ui/Button.tsx'
import { CopyButton } from '../../ui/CopyButton.tsx'

const HIDDEN = '•'.repeat(16)

/** What opens this seat from another device. */
export function SeatCodeSection({ tableId }: { tableId: string }) {
  const [shown, setShown] = useState(false)
  const code = shown ? seatToken(tableId) : ''
  return (
    <section>
      <h2 className="label">Your seat</h2>
      <p>Your seat and character are saved. To play from another device, use this code there.</p>
      <div className="sidebar-line">
        <code>{shown ? code : HIDDEN}</code>
        {shown ? (
          <CopyButton text={code}>Copy</CopyButton>
        ) : (
          <Button size="small" onClick={() => setShown(true)}>
            Show
          </Button>
        )}
      </div>
      {shown && <p>Keep it private — anyone with this code can play as you.</p>}
    </section>
  )
}
