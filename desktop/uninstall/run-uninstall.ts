// Somebody leaves for good: what the app made here goes, and then they are told, or helped, to remove the app itself.
import { spawn } from 'node:child_process'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { UninstallResult } from '../bridge-contract.ts'
import type { DesktopShell } from '../shell/shell.ts'
import { system } from '../shell/system/system.ts'
import { appRemoval, namesIn, plan, remove, sweepCommand, wants } from './uninstall.ts'

/** Else the uninstaller would ask once more. */
const ASKED = ['/asked']

const HAND_OFF_MS: Milliseconds = 600

export async function runUninstall(
  shell: DesktopShell,
  endServer: () => Promise<void>,
  options: unknown,
): Promise<UninstallResult> {
  const { dataFolder } = shell
  // It holds tables open.
  await endServer()
  const { remove: goes, keep: kept } = plan(dataFolder, namesIn(dataFolder) ?? [], wants(options))
  const later = shell.forgetPages()
  const now = goes.filter((entry) => entry !== later)
  const { failed: left } = remove(dataFolder, now)
  const sweep = sweepCommand(dataFolder, [...left.map(({ entry }) => entry), later])
  const swept = sweep !== null && (await system.startUnseen(sweep.command, sweep.args)) === ''
  const failed = swept ? [] : left
  const removed = goes.length - left.length
  const done = {
    ok: true,
    removed,
    kept,
    failed,
    handedOff: false,
    ...(swept && { swept }),
  } as const

  const app = appRemoval()
  if (app.kind === 'tell') return { ...done, says: app.says }
  if (!app.exists || failed.length > 0) return { ...done, says: [] }
  const fault = await starts(app.path, ASKED)
  if (fault) return { ...done, error: fault }
  setTimeout(() => shell.quit(), HAND_OFF_MS)
  return { ...done, handedOff: true }
}

/** Starts a program that outlives this one, with its windows. Null, or why it can't be started. */
function starts(program: string, given: string[]): Promise<string | null> {
  return new Promise((resolve) => {
    const child = spawn(program, given, { detached: true, stdio: 'ignore' })
    child.on('error', (fault) => resolve(reasonOf(fault)))
    child.on('spawn', () => resolve(null))
    child.unref()
  })
}
