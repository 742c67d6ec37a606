// What a visitor's computer can run, as far as the request tells.
import type { Request } from 'express'
import { text } from '../../ground/input/read.ts'
import type { Builds, Installer, InstallerKind } from './installers.ts'

export type Platform = 'windows' | 'linux' | 'mac' | 'mobile'

type Asking = Pick<Request, 'query' | 'headers'>

/** What the app says of itself. */
const NAMED: readonly [RegExp, Platform][] = [
  [/^(?:win32|windows)$/i, 'windows'],
  [/^linux$/i, 'linux'],
  [/^(?:darwin|mac)$/i, 'mac'],
]

/** Phones first: they name Linux or Mac OS X as well. */
const AGENTS: readonly [RegExp, Platform][] = [
  [/android|iphone|ipad|ipod/i, 'mobile'],
  [/windows/i, 'windows'],
  [/macintosh|mac os x/i, 'mac'],
  [/linux|x11|cros/i, 'linux'],
]

/** Null for whoever says nothing, as the first apps did: they all ran on Windows. */
export function platformOf(request: Asking): Platform | null {
  const named = first(NAMED, text(request.query.platform))
  return named ?? first(AGENTS, text(request.headers['user-agent']))
}

function first(rules: readonly [RegExp, Platform][], words: string): Platform | null {
  return rules.find(([pattern]) => pattern.test(words))?.[1] ?? null
}

const FORMATS = new Map<unknown, InstallerKind>([
  ['deb', 'deb'],
  ['appimage', 'linux'],
  ['tar', 'linuxTar'],
])

/** The installer for the computer that asks; none for one that could not run it. */
export function preferred(builds: Builds, request: Asking): Installer | null {
  const platform = platformOf(request)
  if (platform === 'mac' || platform === 'mobile') return null
  if (platform !== 'linux') return builds.windows
  // An installed copy stays in the form in which it came.
  const same = FORMATS.get(request.query.format)
  return (same && builds[same]) ?? builds.deb ?? builds.linux ?? builds.linuxTar
}
