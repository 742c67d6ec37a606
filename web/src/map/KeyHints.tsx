/** Describes the map to whoever has it in focus. */
export const KEY_HINT = 'map-keys'
/** Describes a token to whoever may move it. */
export const TOKEN_HINT = 'token-keys'

/**
 * How the map and what stands on it are worked; the style sheet shows the one that is needed. `locks` is for a GM who
 * has a mouse or keys.
 */
export function KeyHints({ building, locks }: { building: boolean; locks: boolean }) {
  return (
    <>
      <small className="map-keys" id={KEY_HINT} data-for="map">
        {building
          ? 'Arrow keys move the mark, Enter begins a line and ends it, Escape lets go.'
          : 'Arrow keys move the map, + and − zoom, 0 fits it.'}
      </small>
      <small className="map-keys" id={TOKEN_HINT} data-for="token">
        Enter picks it, arrow keys move it if it’s yours.
      </small>
      <small className="map-keys" data-for="grip">
        Arrow keys stretch the wall, Delete removes it, Page Down goes on to the next.
      </small>
      {locks && (
        <small className="map-keys" data-for="door">
          Right-click a door, or press the menu key on it, to lock or unlock it.
        </small>
      )}
    </>
  )
}
