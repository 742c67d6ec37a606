import type { SheetFeature } from '../../../../engine/types.ts'
import { Tag } from '../../ui/Tag.tsx'
import { ShareButton } from '../catalog/ShareButton.tsx'
import type { Sharing } from '../catalog/use-share.ts'

/** One line with the name; opened, what the feature does. */
export function Feature({
  id,
  feature: { name, group, description },
  cost,
  isOpen,
  onToggle,
  sharing: { state, error },
  onShare,
}: {
  id: string
  feature: SheetFeature
  /** What using it takes. */
  cost: unknown
  isOpen: boolean
  onToggle: () => void
  sharing: Sharing
  onShare: (() => void) | null
}) {
  return (
    <details id={id} open={isOpen}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a summary is a control */}
      <summary
        onClick={(event) => {
          event.preventDefault()
          onToggle()
        }}
      >
        <b>{name}</b>
        {cost ? <Tag>{String(cost)}</Tag> : null}
        {group && <small>{group}</small>}
      </summary>
      <p>{description}</p>
      {onShare && <ShareButton state={state} onShare={onShare} />}
      {error && <p role="alert">{error}</p>}
    </details>
  )
}
