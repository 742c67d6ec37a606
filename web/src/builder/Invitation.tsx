import { useEffect } from 'react'
import { Button } from '../ui/Button.tsx'
import './Invitation.css'

/** Stands over the sheet of a character that nobody has finished building. */
export function Invitation({
  begun,
  prepare,
  onStart,
}: {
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
        {begun ? (
          <>
            <b>Your character is half made.</b> The builder has kept all that you chose.
          </>
        ) : (
          <>
            <b>New character?</b> The builder walks you through class, species, background, scores
            and skills.
          </>
        )}
      </p>
      <Button look="main" onClick={onStart}>
        {begun ? 'Go on building' : 'Start the builder'}
      </Button>
    </div>
  )
}
