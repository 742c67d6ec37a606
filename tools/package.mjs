// `npm run desktop:package`: the whole program as a Debian package, with a Node of its own, in the folder where the
// website looks for what it offers. Name the service that the app is for in QUORVELL_SERVICE.
import { execFileSync } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { build, checkNode, install, run, stop } from './prepare.mjs'

/** Outside the packages of the system, and known to the app: by it, it asks for the same kind of update again. */
const HOME = '/opt/Quorvell'
const DEBIAN_NAMES = { x64: 'amd64', arm64: 'arm64' }

const COMMAND = `#!/bin/sh
exec ${HOME}/node ${HOME}/desktop/boot.js
`

const MENU_ENTRY = `[Desktop Entry]
Type=Application
Name=Quorvell
GenericName=Virtual Tabletop
Comment=Host a table from your own computer, and friends join it in any browser
Exec=quorvell
Icon=quorvell
Categories=Game;RolePlaying;
StartupWMClass=Quorvell
`

checkNode()
install()
build()
const { assemble, manifest } = await import('./program.mjs')
const { version, installer, description } = manifest()
const node = process.execPath
const [architecture, licence] = [DEBIAN_NAMES[process.arch], findLicence()]
if (process.platform !== 'linux' || !architecture) stop('A Debian package is made on Linux.')
if (!licence || !standsAlone()) {
  stop(`${node} runs on this system alone. Start this with a Node from nodejs.org, then try again.`)
}

const work = mkdtempSync(join(tmpdir(), 'package-'))
// A step that fails ends the whole run.
process.on('exit', () => rmSync(work, { recursive: true, force: true }))
const root = join(work, 'quorvell')
const write = (place, content, mode = 0o644) => {
  const file = join(root, place)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, content, { mode })
}
await assemble(join(root, HOME), version, installer)
cpSync(node, join(root, HOME, 'node'))
write('usr/bin/quorvell', COMMAND, 0o755)
write('usr/share/applications/quorvell.desktop', MENU_ENTRY)
write('usr/share/icons/hicolor/scalable/apps/quorvell.svg', readFileSync('web/public/icon.svg'))
const libraries = readFileSync(join(root, HOME, 'licences.txt'), 'utf8')
write('usr/share/doc/quorvell/copyright', `${readFileSync(licence, 'utf8')}\n${libraries}`)
// Whoever packs it may keep their own files from others.
execFileSync('chmod', ['-R', 'u=rwX,go=rX', root])
const [size] = execFileSync('du', ['-sk', root], { encoding: 'utf8' }).split('\t')
const control = {
  Package: 'quorvell',
  Version: installer,
  Architecture: architecture,
  Maintainer: 'Quorvell',
  'Installed-Size': size,
  Depends: 'chromium, libc6 (>= 2.28), libstdc++6, xdg-utils',
  // Without the first, people's own signs and some of ours are empty boxes; by the second the app says why it can't open.
  Recommends: 'fonts-noto-color-emoji, libnotify-bin',
  Section: 'games',
  Priority: 'optional',
  Description: description,
}
const lines = Object.entries(control).map(([name, value]) => `${name}: ${value}\n`)
write('DEBIAN/control', lines.join(''))
mkdirSync('dist', { recursive: true })
const file = join('dist', `Quorvell-${installer}.deb`)
// The website offers whatever has its whole name.
const unfinished = `${file}.part`
run(`Packing ${file}`, 'dpkg-deb', ['--root-owner-group', '--build', root, unfinished])
renameSync(unfinished, file)

/** Where it lies beside a downloaded Node, and where Debian puts it. */
function findLicence() {
  const places = [join(dirname(dirname(node)), 'LICENSE'), '/usr/share/doc/nodejs/LICENSE']
  return places.find(existsSync)
}

/** Some systems' own Node needs libraries that no other system has in the same version. */
function standsAlone() {
  const libraries = execFileSync('ldd', [node], { encoding: 'utf8' }).match(/\S+(?=\.so)/g) ?? []
  const everywhere =
    /(^|\/)(linux-vdso|ld-linux[-\w]*|lib(dl|m|c|pthread|rt|atomic|gcc_s|stdc\+\+))$/
  return libraries.every((name) => everywhere.test(name))
}
