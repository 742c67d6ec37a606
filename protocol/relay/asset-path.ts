// The only addresses of a host's computer that a relayed page may have fetched: its table's pictures and tracks.
// Both ends of the relay check them.

export const MAX_ASSET_PATH = 200

/** Only characters that stay as they are when an address is read, so that a path can't turn into another one. */
const ASSET_PATH =
  /^\/api\/tables\/([\w!$%&'()*+,.:;=@~-]+)\/(?:image|music)\/([\w!$%&'()*+,.:;=@~-]+)$/

/** "." and "..", encoded too: they lead upwards. */
const DOTS = /^(?:\.|%2e){1,2}$/i

export function isAssetPath(path: string): boolean {
  const [, table, file] = ASSET_PATH.exec(path) ?? []
  return table !== undefined && file !== undefined && !DOTS.test(table) && !DOTS.test(file)
}

/** A part of an address may be written in many ways, and each would pass for a file of its own. */
export function oneSpelling(path: string): string {
  try {
    return path
      .split('/')
      .map((part) => encodeURIComponent(decodeURIComponent(part)))
      .join('/')
  } catch {
    return path
  }
}
