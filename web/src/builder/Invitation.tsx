import { useEffect } from 'react'
import { Button } from '../ui/Button.tsx'
import './Invitation.css'

/** Stands over the sheet of a character that nobody has built yet. */
export function Invitation({ prepare, onStart }: { prepare: () => void; onStart: () => void }) {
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
        Start the builder
      </Button>
    </div>
  )
}
