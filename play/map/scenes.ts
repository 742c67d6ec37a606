// The GM's library of maps. What lies on the table is the working copy of the shown scene: it is stashed into
// the library before another scene is loaded over it. A stored scene has the table's own fields, so whatever
// changes a map works on either. Stairs alone are always those of the library's entry.
import { randomUUID } from 'node:crypto'
import { plainText } from '../../ground/input/read.ts'
import {
  type Answer,
  type ImageRecord,
  MAX_MAP_NAME,
  refuse,
  type SceneSummary,
} from '../../protocol/index.ts'
import { DEFAULT_GRID, type Room, type Scene, type Seat, type Surface } from '../tables/room.ts'

export const MAX_SCENES = 40

const NOT_IN_LIBRARY = refuse('That map isn’t in this table’s library.')

/** The scene on the table. A table from before there were libraries gets one, with this scene in it. */
export function shownScene(room: Room): Scene {
  const library = room.scenes ?? []
  let shown = library.find(({ id }) => id === room.sceneId) ?? library[0]
  if (!shown) {
    shown = blankScene(room.map?.label ?? 'The table', null)
    stashInto(shown, room)
    library.push(shown)
  }
  room.scenes = library
  room.sceneId = shown.id
  return shown
}

/** The table's library, made when there is none. */
export function ensure(room: Room): Scene[] {
  const shown = shownScene(room)
  return room.scenes ?? [shown]
}

function blankScene(label: unknown, map: ImageRecord | null): Scene {
  return {
    id: randomUUID(),
    label: sceneLabel(label) || 'New map',
    map,
    grid: { ...DEFAULT_GRID },
    walls: [],
    lights: [],
    tokens: [],
    lighting: false,
    stairs: [],
  }
}

function sceneLabel(label: unknown): string {
  return plainText(label, MAX_MAP_NAME).trim()
}

/** Writes what lies on the table into its entry in the library. */
export function stash(room: Room): void {
  stashInto(shownScene(room), room)
}

function stashInto(scene: Scene, { map, grid, walls, lights, tokens, lighting }: Surface): void {
  Object.assign(scene, { map, walls, lights, tokens, lighting })
  // A table that never had a grid set leaves the scene its own.
  if (grid) scene.grid = grid
}

/** Lays a scene on the table. The table and the scene share their lists from then on. */
export function load(room: Room, scene: Scene): void {
  const { map, grid, walls, lights, tokens, lighting } = scene
  Object.assign(room, { map, grid, walls, lights, tokens, lighting, sceneId: scene.id })
}

export function findScene(room: Room, id: string): Scene | null {
  return ensure(room).find((scene) => scene.id === id) ?? null
}

/** Where a seat's map edits land: the table, or the stored scene that a GM is working on. */
export function surfaceFor(room: Room, seat: Seat): Surface {
  return editedScene(room, seat) ?? room
}

/** Null for whoever works on what the table sees. */
export function editedScene(room: Room, seat: Seat): Scene | null {
  if (!seat.isGM || !seat.editingSceneId) return null
  const scene = findScene(room, seat.editingSceneId)
  if (scene && scene.id !== room.sceneId) return scene
  // Somebody removed it, or the party came there: its GM is back at the table, and goes on with it.
  seat.editingSceneId = null
  return null
}

/** Sends a GM to a stored scene, or without an id back to the table. */
export function editScene(room: Room, seat: Seat, id: string): Answer<{ editing: string }> {
  const shown = shownScene(room)
  if (id && !findScene(room, id)) return NOT_IN_LIBRARY
  seat.editingSceneId = id && id !== shown.id ? id : null
  return { ok: true, editing: seat.editingSceneId ?? shown.id }
}

/** The library as a GM sees it. */
export function list(room: Room, seat: Seat): SceneSummary[] {
  const shown = shownScene(room)
  const editing = editedScene(room, seat) ?? shown
  return ensure(room).map((scene) => {
    const surface = scene === shown ? room : scene
    return {
      id: scene.id,
      label: scene.label,
      showing: scene === shown,
      editing: scene === editing,
      hasImage: surface.map !== null,
      tokens: surface.tokens.length,
      stairs: scene.stairs.length,
    }
  })
}

/** Adds a scene and lays it on the table. Without a label it is called after its picture. */
export function addScene(
  room: Room,
  { label, map = null }: { label?: unknown; map?: ImageRecord | null },
): Answer<{ scene: Scene }> {
  const library = ensure(room)
  if (library.length >= MAX_SCENES) {
    return refuse(`That is ${MAX_SCENES} maps already. Remove one you have finished with.`)
  }
  stash(room)
  const scene = blankScene(label || map?.label, map)
  library.push(scene)
  load(room, scene)
  return { ok: true, scene }
}

/** Adds a scene to the library alone: the table goes on looking at what it sees. */
export function storeScene(
  room: Room,
  given: { label?: unknown; map?: ImageRecord | null },
): Answer<{ scene: Scene }> {
  const shown = shownScene(room)
  const added = addScene(room, given)
  if (added.ok) showScene(room, shown.id)
  return added
}

/**
 * Takes in a GM's picture and answers what it lies on. `preparing` is the stored map that they worked on when they
 * sent it: it goes there, or where one lies already to a new map that they go on with. Where the file of a picture
 * `isGone`, as on a table that was brought back, the new one takes its place under all that was drawn.
 */
export function addPicture(
  room: Room,
  seat: Seat,
  map: ImageRecord,
  preparing: string | null,
  isGone: (file: string) => boolean,
): Answer<{ surface: Surface }> {
  const worked = preparing === null ? shownScene(room) : findScene(room, preparing)
  // The GM may have put it on the table since.
  const surface = worked?.id === room.sceneId ? room : worked
  if (surface && (surface.map ? isGone(surface.map.file) : preparing !== null)) {
    surface.map = map
    // Or the library would go on naming the picture that is gone.
    if (surface === room) stash(room)
    return { ok: true, surface }
  }
  if (preparing === null) {
    const added = addScene(room, { map })
    return added.ok ? { ok: true, surface: room } : added
  }
  const added = storeScene(room, { map })
  if (!added.ok) return added
  if (editedScene(room, seat)) editScene(room, seat, added.scene.id)
  return { ok: true, surface: added.scene }
}

/** Lays a scene on the table. The GM who was preparing it is back at the table with it. */
export function showScene(
  room: Room,
  id: string,
  seat: Seat | null = null,
): Answer<{ scene: Scene }> {
  const scene = findScene(room, id)
  if (!scene) return NOT_IN_LIBRARY
  if (seat?.editingSceneId === id) seat.editingSceneId = null
  if (scene.id !== room.sceneId) {
    stash(room)
    load(room, scene)
  }
  return { ok: true, scene }
}

export function renameScene(room: Room, id: string, label: unknown): Answer<{ scene: Scene }> {
  const scene = findScene(room, id)
  if (!scene) return NOT_IN_LIBRARY
  scene.label = sceneLabel(label) || scene.label
  return { ok: true, scene }
}

/** Takes a scene out of the library, with all stairs that lead to it. Its picture is the caller's to delete. */
export function removeScene(
  room: Room,
  id: string,
): Answer<{ removed: Scene; file: string | null }> {
  const library = ensure(room)
  const at = library.findIndex((scene) => scene.id === id)
  const removed = library[at]
  if (!removed) return NOT_IN_LIBRARY
  const heir = library[at + 1] ?? library[at - 1]
  if (!heir) return refuse('That is the only map. Clear it instead of removing it.')
  library.splice(at, 1)
  for (const scene of library) {
    scene.stairs = scene.stairs.filter(({ toSceneId }) => toSceneId !== id)
  }
  if (id === room.sceneId) load(room, heir)
  return { ok: true, removed, file: removed.map?.file ?? null }
}
