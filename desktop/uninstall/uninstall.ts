// What goes when somebody leaves for good. The operating system removes the program; this is about what the program
// made. Its own clutter always goes. Games, game systems and the account key go only when somebody says so in as many
// words: a wrong guess on one side costs disk space, on the other a campaign.
import { existsSync, lstatSync, readdirSync, rmSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { inside } from '../../ground/files/inside.ts'
import { isRecord } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { RemovalPlan, UninstallResult, UninstallSurvey } from '../bridge-contract.ts'

export { inside } from '../../ground/files/inside.ts'

export const MINE: readonly string[] = [
  // The browser's profile, made afresh at every start.
  'Cache',
  'Code Cache',
  'GPUCache',
  'DawnGraphiteCache',
  'DawnWebGPUCache',
  'Local Storage',
  'Session Storage',
  'Shared Dictionary',
  'SharedStorage',
  'Network',
  'blob_storage',
  'DIPS',
  'DIPS-wal',
  'Local State',
  'Preferences',
  'DevToolsActivePort',
  'declarative_performance_observer.db',
  'declarative_performance_observer.db-journal',
  'lockfile',
  // Downloaded versions. Without their record they'd count as bad ones after the next install.
  'versions',
  'versions.json',
  // What keeps somebody signed in.
  'session.json',
  'trouble.log',
  'trouble.log.old',
  'window.json',
  'host.log',
  'host.log.old',
  'host-control.json',
  'editor-key.txt',
  'unlock-drive.log',
  'community-review',
]

export const THEIRS: readonly string[] = ['tables', 'backups', 'systems', 'account-key.json']

/** What is on neither list may come from a later version, and counts as theirs. */
export function plan(
  root: string,
  entries: readonly string[],
  { keepGames = true } = {},
): { remove: string[]; keep: string[] } {
  const ours = entries.filter((entry) => inside(root, entry))
  const goes = (entry: string) => MINE.includes(entry) || !keepGames
  return { remove: ours.filter(goes), keep: ours.filter((entry) => !goes(entry)) }
}

/** Reads what a page asked for. Games are kept unless it said the opposite, and nothing else counts as that. */
export function wants(options: unknown): { keepGames: boolean } {
  return { keepGames: !isRecord(options) || options.keepGames !== false }
}

export function survey(root: string): Omit<UninstallSurvey, 'app'> {
  const entries = namesIn(root)
  const jsonIn = (folder: string) =>
    (namesIn(join(root, folder)) ?? []).filter((name) => name.endsWith('.json')).length
  return {
    root,
    exists: entries !== null,
    entries: entries ?? [],
    games: jsonIn('tables'),
    systems: jsonIn('systems'),
    hasAccountKey: entries?.includes('account-key.json') ?? false,
    bytes: entries ? sizeOf(root) : 0,
  }
}

/** In bytes. What lies behind a link is somebody else's. */
export function sizeOf(path: string): number {
  try {
    const about = lstatSync(path)
    if (about.isFile()) return about.size
    if (!about.isDirectory()) return 0
  } catch {
    return 0
  }
  return (namesIn(path) ?? []).reduce((sum, name) => sum + sizeOf(join(path, name)), 0)
}

/** Goes on after a failure: one file that is held open must not keep the others. */
export function remove(root: string, entries: readonly string[]): Pick<UninstallResult, 'failed'> {
  const failed: UninstallResult['failed'] = []
  for (const entry of entries) {
    if (!inside(root, entry)) {
      failed.push({ entry, why: 'outside the data folder' })
      continue
    }
    try {
      rmSync(resolve(root, entry), { recursive: true, force: true })
    } catch (fault) {
      failed.push({ entry, why: reasonOf(fault) })
    }
  }
  return { failed }
}

/** How the program itself comes off. */
export function appRemoval(
  platform: NodeJS.Platform = process.platform,
  program = process.execPath,
): RemovalPlan {
  if (platform === 'win32') {
    const folder = dirname(program)
    const path = join(folder, 'Uninstall Quorvell.exe')
    return { kind: 'run', path, exists: existsSync(path), folder }
  }
  if (platform !== 'linux') return { kind: 'tell', says: ['Drag Quorvell to the Bin.'] }
  const says = [
    ['Installed from the .deb:', 'sudo apt remove quorvell'],
    ['An AppImage:', 'delete the .AppImage file'],
    ['The .tar.gz:', 'delete the folder you unpacked'],
  ].map(([came = '', goes]) => came.padEnd(26) + goes)
  return { kind: 'tell', says }
}

interface Sweep {
  command: string
  args: string[]
  /** What it will remove. */
  paths: string[]
}

/**
 * On Windows the browser holds its files open until the app has ended. This removes them then, by the system's own
 * shell, since the app's program is being removed as well. Null where nothing needs it.
 */
export function sweepCommand(
  root: string,
  entries: readonly string[],
  pid = process.pid,
  platform: NodeJS.Platform = process.platform,
): Sweep | null {
  const paths = entries.filter((entry) => inside(root, entry)).map((entry) => resolve(root, entry))
  if (platform !== 'win32' || paths.length === 0) return null
  // So no character of somebody's folder name can break the command line.
  const encoded = Buffer.from(sweepScript(paths, pid), 'utf16le').toString('base64')
  const quiet = ['-NoProfile', '-NonInteractive', '-WindowStyle', 'Hidden']
  return { command: 'powershell.exe', args: [...quiet, '-EncodedCommand', encoded], paths }
}

export function sweepScript(paths: readonly string[], pid: number): string {
  return [
    "$ErrorActionPreference = 'SilentlyContinue'",
    `while (Get-Process -Id ${pid}) { Start-Sleep -Milliseconds 400 }`,
    'Start-Sleep -Milliseconds 800',
    ...paths.map((path) => `Remove-Item -LiteralPath ${quoted(path)} -Recurse -Force`),
  ].join('\n')
}

/** That shell ends a text at a typographic apostrophe as well as at a plain one. */
function quoted(path: string): string {
  return `'${path.replace(/['‘’‚‛]/g, '$&$&')}'`
}

/** Null where there is no folder that can be read. */
export function namesIn(folder: string): string[] | null {
  try {
    return readdirSync(folder)
  } catch {
    return null
  }
}
