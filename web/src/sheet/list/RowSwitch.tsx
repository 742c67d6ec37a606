import { Button } from '../../ui/Button.tsx'
import type { PackListFile } from '../pack-file.ts'

/** Two ways to use a thing, such as a sword in one hand or in two. */
export function RowSwitch({
  rowSwitch: { off, on, name = 'How it is held' },
  value,
  onChange,
}: {
  rowSwitch: NonNullable<PackListFile['rowSwitch']>
  value: unknown
  onChange: (value: boolean) => void
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset draws a frame and a legend of its own
    <div className="list-switch" role="group" aria-label={name}>
      {[off, on].map((text, place) => {
        const isOn = place === 1
        return (
          <Button
            key={String(text)}
            size="small"
            aria-pressed={value === isOn}
            onClick={() => onChange(isOn)}
          >
            {String(text)}
          </Button>
        )
      })}
    </div>
  )
}
