import './Avatar.css'
import { contrastColour, seatStyle } from './seat-colour.ts'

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
        ...seatStyle(color),
        width: size,
        height: size,
        color: dim ? undefined : contrastColour(color),
        fontSize: size * 0.46,
      }}
    >
      {initial}
    </span>
  )
}
