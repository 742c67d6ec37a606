// What makes the setup program for Windows, and what stands in for Windows here.
import { spawnSync } from 'node:child_process'
import { installFromDebian } from './debian.mjs'

const answers = (program, given) => spawnSync(program, [given]).status === 0

export const canMakeSetup = () => answers('makensis', '-VERSION')
export const canRunSetup = () => canMakeSetup() && answers('wine', '--version')

/** Installs what is missing where this process may. A run without it says what it leaves out. */
export function ensureWindows() {
  if (canRunSetup()) return
  installFromDebian(['nsis', 'wine'], 'the test of the app on Windows')
  if (canRunSetup()) return
  console.log(
    '\n  The app isn’t tried on Windows here: that needs NSIS and Wine (on Debian: apt-get install nsis wine).',
  )
}
