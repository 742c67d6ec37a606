import { useContext } from 'react'
import { HasLine } from './Press.tsx'
import { useLasting } from './use-lasting.ts'
import './ConnectionLost.css'

/** Stands wherever somebody may be looking: beside the map, over an open panel, and in every dialog. */
export function ConnectionLost() {
  const lost = useLasting(!useContext(HasLine))
  if (!lost) return null
  return (
    <p className="connection-lost" role="status">
      Connection lost — reconnecting. Your seat and character are saved.
    </p>
  )
}
