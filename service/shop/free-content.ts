import type { ContentDoor } from '../../play/core.ts'

/** Without a shop every game system may be started, and there is nothing to lend. */
export function freeContent(): ContentDoor {
  return {
    maySee: () => true,
    shareable: () => [],
    shownToTable: (shared) =>
      shared.map(({ id, name, kind, kindName }) => ({ id, name, kind, kindName })),
  }
}
