import { useEffect } from 'react'
import { Button } from '../ui/Button.tsx'
import './Invitation.css'

export const GO_ON = 'Go on building'

/** Stands over the sheet of a character that nobody has built yet. */
export function Invitation({
  begun,
  prepare,
  onStart,
}: {
  /** Somebody left the builder without cancelling it. */
  begun: boolean
  prepare: () => void
  onStart: () => void
}) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once is enough
  useEffect(() => {
    prepare()
  }, [])
  return (
    <div className="builder-invitation">
      <p>
        <b>New character?</b> The builder walks you through class, species, background, scores and
        skills.
      </p>
      <Button look="main" onClick={onStart}>
        {begun ? GO_ON : 'Start the builder'}
      </Button>
    </div>
  )
}
