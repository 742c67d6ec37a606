import { Button } from '../../ui/Button.tsx'
import { CheckBox } from '../../ui/CheckBox.tsx'
import type { Tool } from '../gestures.ts'

const TOOLS: { key: Tool; name: string; title: string }[] = [
  { key: 'select', name: 'Look', title: 'Move the map and the tokens' },
  { key: 'wall', name: 'Wall', title: 'Drag to lay a wall' },
  { key: 'door', name: 'Door', title: 'Drag to put a door in a wall' },
]

export function BuildTools({
  tool,
  onTool,
  snap,
  onSnap,
}: {
  tool: Tool
  onTool: (tool: Tool) => void
  snap: boolean
  onSnap: (snap: boolean) => void
}) {
  return (
    <div className="build-tools">
      <span className="label" id="build-tools-label">
        Pointer
      </span>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend of its own */}
      <div role="group" aria-labelledby="build-tools-label">
        {TOOLS.map(({ key, name, title }) => (
          <Button
            key={key}
            look="quiet"
            size="small"
            title={title}
            aria-pressed={tool === key}
            onClick={() => onTool(key)}
          >
            {name}
          </Button>
        ))}
      </div>
      <CheckBox label="Snap to the grid" checked={snap} onChange={onSnap} />
    </div>
  )
}
