// Node as a program of our own: Quorvell.exe starts the app that lies beside it, under our name and icon and without a
// console. (Not in TypeScript: the types of the library that changes it would bring a browser's along.)
import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Data, NtExecutable, NtExecutableResource, Resource } from 'resedit'

/**
 * Whoever starts it with a script, as the app does for its game server, gets that one. Its folder is where somebody
 * installed it, so the app's own script is found from there.
 */
const START = `const { dirname, join } = require('node:path')
const [program, , ...given] = process.argv
// The app hands on how it was started when it starts itself anew.
while (given[0]?.startsWith('--')) given.shift()
process.argv = [program, ...(given.length ? given : [join(dirname(program), 'desktop', 'boot.js')])]
require('node:module').runMain()
`

/** What Node looks for in itself, and the sign behind which it says whether to look. */
const SCRIPT = 'NODE_SEA_BLOB'
const FUSE = 'NODE_SEA_FUSE_fce680ab2cc467b6e072b8b5df1996b2:'

const RAW_DATA = 10
const WITH_WINDOWS = 2
const ENGLISH = 1033
const UNICODE = 1200

/**
 * Both Nodes are of one release; `work` takes what is needed on the way. Without looks it stays Node's own, and another
 * script makes another program of it.
 */
export function windowsProgram(nodes, work, looks, script = START) {
  const program = NtExecutable.from(readFileSync(nodes.windows), { ignoreCert: true })
  const resources = NtExecutableResource.from(program)
  if (looks) dress(resources.entries, looks)
  const bin = new Uint8Array(packScript(nodes.here, work, script)).buffer
  resources.entries.push({ type: RAW_DATA, id: SCRIPT, lang: ENGLISH, codepage: 0, bin })
  resources.outputResource(program)

  program.newHeader.optionalHeader.subsystem = WITH_WINDOWS
  const made = Buffer.from(program.generate())
  const fuse = made.indexOf(FUSE)
  if (fuse === -1) throw new Error(`${nodes.windows} can’t carry a script.`)
  made.write('1', fuse + FUSE.length)
  return made
}

function dress(resources, { icon, version, description }) {
  const [about] = Resource.VersionInfo.fromEntries(resources)
  about.setFileVersion(version, ENGLISH)
  about.setProductVersion(version, ENGLISH)
  about.setStringValues(
    { lang: ENGLISH, codepage: UNICODE },
    {
      // Windows shows it when it asks whether the program may be reached.
      FileDescription: 'Quorvell',
      ProductName: 'Quorvell',
      CompanyName: 'Quorvell',
      Comments: description,
      InternalName: 'Quorvell',
      OriginalFilename: 'Quorvell.exe',
    },
  )
  about.outputToResourceEntries(resources)
  const pictures = Data.IconFile.from(icon).icons.map(({ data }) => data)
  Resource.IconGroupEntry.replaceIconsForResource(resources, 1, ENGLISH, pictures)
}

function packScript(node, work, script) {
  const [main, output, settings] = ['start.cjs', 'start.blob', 'start.json'].map((name) =>
    join(work, name),
  )
  writeFileSync(main, script)
  const how = {
    disableExperimentalSEAWarning: true,
    // Companies and virus scanners read along with a certificate that only the system knows.
    execArgv: ['--use-system-ca'],
  }
  writeFileSync(settings, JSON.stringify({ main, output, ...how }))
  execFileSync(node, ['--experimental-sea-config', settings], { stdio: 'ignore' })
  return readFileSync(output)
}
