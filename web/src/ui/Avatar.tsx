import './Avatar.css'
import { contrastColour } from './seat-colour.ts'

export function Avatar({
  name,
  color,
  size = 32,
  dim = false,
}: {
  name: string
  color: string
  /** In pixels. */
  size?: number
  dim?: boolean
}) {
  const [initial = '?'] = name.trim().toUpperCase()
  return (
    <span
      className="avatar"
      aria-hidden="true"
      data-dim={dim || undefined}
      style={{
        width: size,
        height: size,
        background: color,
        color: contrastColour(color),
        fontSize: size * 0.46,
      }}
    >
      {initial}
    </span>
  )
}
