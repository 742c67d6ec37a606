import { resolve, sep } from 'node:path'

/** Whether a path, read from `root`, lies strictly inside it. It looks at names alone, not at links. */
export function inside(root: string, target: string): boolean {
  return resolve(root, target).startsWith(resolve(root) + sep)
}
