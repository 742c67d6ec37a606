// Every installer that this machine can make.
import { createPublicKey } from 'node:crypto'
import { appendFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { env } from 'node:process'
import { TRUSTED_KEYS } from '../../desktop/update/trusted-keys.ts'
import { text } from '../../ground/input/read.ts'
import { installFromDebian } from '../debian.mjs'
import { assemble, manifest } from '../program.mjs'
import { canMakeSetup } from '../windows-tools.mjs'
import { makeLinuxPackages } from './linux.ts'
import { nodeFor } from './node.ts'
import { nextNumber } from './number.ts'
import type { Program } from './packing.ts'
import { makeSetup } from './windows.ts'

/** Where the website looks for what it offers. */
const OUTPUT = 'dist'

export async function makeInstallers(): Promise<void> {
  requireUpdateKeys()
  if (!canMakeSetup()) installFromDebian(['nsis'], 'the setup program')
  mkdirSync(OUTPUT, { recursive: true })
  await withProgram(nextNumber(OUTPUT), async (program) => {
    makeLinuxPackages(OUTPUT, program)
    if (canMakeSetup()) await makeSetup(OUTPUT, program)
    else console.log('\n  The setup program for Windows needs NSIS (on Debian: apt install nsis).')
  })
}

/** An app is cut off from every update that is signed by a key it doesn't know. */
function requireUpdateKeys(): void {
  if (!env.QUORVELL_UPDATE_KEYS) {
    console.log(
      '\n  QUORVELL_UPDATE_KEYS names no key, so these apps will take no updates of yours. “npm run payload” says how to name one.',
    )
  }
  try {
    for (const { publicKey } of TRUSTED_KEYS) createPublicKey(publicKey)
  } catch {
    throw new Error(
      'QUORVELL_UPDATE_KEYS holds something that is no key. Copy the line again that “npm run payload” has printed.',
    )
  }
}

/** Puts together what every installer carries, for as long as it is needed. */
export async function withProgram(
  number: string,
  work: (program: Program) => Promise<void>,
): Promise<void> {
  const { version, description } = manifest()
  const home = mkdtempSync(join(tmpdir(), 'installers-'))
  // A step that fails ends the whole run.
  const clean = () => rmSync(home, { recursive: true, force: true })
  process.once('exit', clean)
  const folder = join(home, 'program')
  await assemble(folder, text(version), number)
  const licence = readFileSync(nodeFor('linux-x64').licence, 'utf8')
  appendFileSync(join(folder, 'licences.txt'), `\n${'-'.repeat(78)}\n\nNode.js\n\n${licence}`)
  await work({ folder, number, description: text(description), work: home })
  clean()
  process.off('exit', clean)
}
