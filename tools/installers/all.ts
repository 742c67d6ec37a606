// Every installer that this machine can make.
import { appendFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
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
  if (!canMakeSetup()) installFromDebian(['nsis'], 'the setup program')
  mkdirSync(OUTPUT, { recursive: true })
  await withProgram(nextNumber(OUTPUT), async (program) => {
    makeLinuxPackages(OUTPUT, program)
    if (canMakeSetup()) await makeSetup(OUTPUT, program)
    else console.log('\n  The setup program for Windows needs NSIS (on Debian: apt install nsis).')
  })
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
