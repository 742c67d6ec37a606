import type { RoomView } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'

/** A GM may prepare one map while the table looks at another. */
export function EditingNote({
  table,
  room: { editing, library = [] },
}: {
  table: TableHandle
  room: RoomView
}) {
  if (!editing) return null
  const edited = library.find(({ id }) => id === editing)
  const showing = library.find((scene) => scene.showing)
  return (
    <div className="map-editing">
      <p>
        <b>You’re working on {edited?.label ?? 'another map'}.</b> The table is still looking at{' '}
        {showing?.label ?? 'the other one'}.
      </p>
      <Button asks size="small" onClick={() => table.editScene(null)}>
        Back to the table
      </Button>
      <Button asks size="small" onClick={() => table.showScene(editing)}>
        Show this one
      </Button>
    </div>
  )
}
