import { statSync } from 'node:fs'

/**
 * Whether a file or folder is there. Throws where nobody can tell, as on a drive that fails for a moment: taken for
 * missing, a file would be made anew, and the old one lost.
 */
export function isThere(path: string): boolean {
  return statSync(path, { throwIfNoEntry: false }) !== undefined
}
