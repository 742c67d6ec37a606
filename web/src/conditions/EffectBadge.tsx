import type { EffectView } from '../../../protocol/index.ts'
import { EffectChip } from '../ui/EffectChip.tsx'

/** One condition or other effect on somebody in the fight, and who put it there. */
export function EffectBadge({
  effect: { kind, name, note, rounds, source },
  canRemove,
  onRemove,
}: {
  effect: EffectView
  canRemove: boolean
  onRemove: () => void
}) {
  return (
    <EffectChip
      name={name}
      note={note}
      condition={kind === 'condition'}
      left={rounds ? `${rounds}r` : undefined}
      title={`${name}${note && ` (${note})`}${source && ` — from ${source}`}`}
      onRemove={canRemove ? onRemove : undefined}
    />
  )
}
