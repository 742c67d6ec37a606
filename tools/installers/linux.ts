// The Debian package, and the same folder for any other Linux.
import { execFileSync } from 'node:child_process'
import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { nodeFor } from './node.ts'
import { type Program, packed } from './packing.ts'

/** Outside the packages of the system, and known to the app: by it, it asks for the same kind of update again. */
const HOME = '/opt/Quorvell'
const DEBIAN_NAMES: Record<string, string> = { x64: 'amd64', arm64: 'arm64' }

/** Companies and virus scanners read along with a certificate that only the system knows. */
const start = (home: string) => `exec "${home}/node" --use-system-ca "${home}/desktop/boot.js"`

const COMMAND = `#!/bin/sh
${start(HOME)}
`

const ANYWHERE = `#!/bin/sh
home=$(dirname "$(readlink -f "$0")")
${start('$home')}
`

const READ_ME = `Start Quorvell with the file "quorvell" in this folder.

It shows its windows with Chromium, Google Chrome, Microsoft Edge or Brave: one of them has to be installed. Some systems
also lack a small library. If Quorvell doesn't start, install "libatomic" with your system's software installer.

Your games are kept in .config/Quorvell in your home folder. To remove Quorvell, delete this folder.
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

export function makeLinuxPackages(output: string, program: Program): void {
  const { folder, number, description, work } = program
  const architecture = DEBIAN_NAMES[process.arch]
  if (!architecture) throw new Error(`There is no Node for a Linux on ${process.arch}.`)
  const root = join(work, 'debian')
  const home = join(root, HOME)
  const write = (place: string, content: string | Buffer, mode = 0o644) => {
    const file = join(root, place)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, content, { mode })
  }
  cpSync(folder, home, { recursive: true })
  cpSync(nodeFor(process.arch === 'x64' ? 'linux-x64' : 'linux-arm64').program, join(home, 'node'))
  write('usr/bin/quorvell', COMMAND, 0o755)
  write('usr/share/applications/quorvell.desktop', MENU_ENTRY)
  write('usr/share/icons/hicolor/scalable/apps/quorvell.svg', readFileSync('web/public/icon.svg'))
  write('usr/share/doc/quorvell/copyright', readFileSync(join(folder, 'licences.txt')))
  // Whoever packs it may keep their own files from others.
  execFileSync('chmod', ['-R', 'u=rwX,go=rX', root])
  const [size = ''] = execFileSync('du', ['-sk', root], { encoding: 'utf8' }).split('\t')
  const control = {
    Package: 'quorvell',
    Version: number,
    Architecture: architecture,
    Maintainer: 'Quorvell',
    'Installed-Size': size,
    Depends: [
      'chromium | chromium-browser | google-chrome-stable | microsoft-edge-stable | brave-browser',
      'libatomic1, libc6 (>= 2.28), libstdc++6, xdg-utils',
    ].join(', '),
    // Without the first, people's own signs and some of ours are empty boxes; by the second the app says why it can't open.
    Recommends: 'fonts-noto-color-emoji, libnotify-bin',
    Section: 'games',
    Priority: 'optional',
    Description: description,
  }
  const lines = Object.entries(control).map(([name, value]) => `${name}: ${value}\n`)
  write('DEBIAN/control', lines.join(''))
  packed(join(output, `Quorvell-${number}.deb`), (file) => {
    return ['dpkg-deb', '--root-owner-group', '--build', root, file]
  })

  write(`${HOME}/quorvell`, ANYWHERE, 0o755)
  write(`${HOME}/READ ME.txt`, READ_ME)
  packed(join(output, `Quorvell-${number}.tar.gz`), (file) => {
    return ['tar', '--owner=0', '--group=0', '-czf', file, '-C', dirname(home), 'Quorvell']
  })
}
