// Hands addresses, files and folders to the system's own programs.
import { spawn } from 'node:child_process'
import { dirname } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Milliseconds } from '../../protocol/basics.ts'

/** A program that still runs by then has opened what it was given. */
const PATIENCE_MS: Milliseconds = 3000

/** Opens it as a double-click would; empty, or why not. */
export const openWithSystem = (what: string) => run('xdg-open', what)

/** Marks the file in the file manager where there is one that can, and else opens the folder. */
export async function showInFolder(file: string): Promise<void> {
  // A comma would part one address into two.
  const address = pathToFileURL(file).href.replaceAll(',', '%2C')
  const fault = await run(
    'dbus-send',
    '--session',
    '--print-reply',
    '--dest=org.freedesktop.FileManager1',
    '/org/freedesktop/FileManager1',
    'org.freedesktop.FileManager1.ShowItems',
    `array:string:${address}`,
    'string:',
  )
  if (fault) await openWithSystem(dirname(file))
}

/** For somebody who pressed an icon when no window can be shown. */
export const notify = (title: string, text: string) =>
  run('notify-send', '--icon=quorvell', '--', title, text)

function run(program: string, ...given: string[]): Promise<string> {
  return new Promise((resolve) => {
    const child = spawn(program, given, { detached: true, stdio: 'ignore' })
    child.on('error', (fault) => resolve(fault.message))
    child.on('exit', (code) => resolve(code ? `${program} ended with code ${code}.` : ''))
    setTimeout(() => resolve(''), PATIENCE_MS).unref()
    child.unref()
  })
}
