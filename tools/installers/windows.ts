// The setup program for Windows, made on Linux.
import { readFileSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { filesIn } from '../write-payload.ts'
import { nodeFor } from './node.ts'
import { type Program, packed } from './packing.ts'
import { windowsPictures } from './pictures.ts'
import { windowsProgram } from './windows-program.mjs'

/** `quick` packs it loosely, in a fifth of the time. */
export async function makeSetup(
  output: string,
  { folder, number, description, work }: Program,
  { quick = false } = {},
): Promise<void> {
  const { icon, beside } = await windowsPictures(readFileSync('web/public/icon.svg', 'utf8'))
  const looks = { icon, version: number, description }
  const nodes = { windows: nodeFor('win-x64').program, here: nodeFor('linux-x64').program }
  writeFileSync(join(folder, 'Quorvell.exe'), windowsProgram(nodes, work, looks))

  const files = filesIn(folder)
  const write = (name: string, content: string | Buffer) => {
    writeFileSync(join(work, name), content)
    return join(work, name)
  }
  const bytes = files.reduce((sum, file) => sum + file.bytes.length, 0)
  const named = {
    PROGRAM: folder,
    NUMBER: number,
    KILOBYTES: Math.ceil(bytes / 1024),
    ICON: write('icon.ico', icon),
    BESIDE: write('beside.bmp', beside),
    FILES: write('files.nsh', steps(files.map(({ path }) => path))),
    ...(quick && { QUICK: 1 }),
  }
  packed(join(output, `Quorvell-Setup-${number}.exe`), (file) => {
    const given = Object.entries({ ...named, OUTPUT: resolve(file) })
    const defined = given.map(([name, value]) => `-D${name}=${value}`)
    return ['makensis', '-V2', '-INPUTCHARSET', 'UTF8', ...defined, 'tools/installers/setup.nsi']
  })
}

/** What the setup program and the uninstaller do with each file of the program that lies in $0. */
function steps(paths: string[]): string {
  const there = (path: string) => `"$0\\${path.replaceAll('/', '\\')}"`
  const folders = new Set<string>()
  for (const path of paths) {
    for (let folder = dirname(path); folder !== '.'; folder = dirname(folder)) folders.add(folder)
  }
  const inner = [...folders].sort((a, b) => b.length - a.length)
  return [
    // What can't take its own name can't be removed either.
    '!macro tryFiles',
    ...paths.flatMap((path) => [
      `IfFileExists ${there(path)} 0 +2`,
      `Rename ${there(path)} ${there(path)}`,
    ]),
    '!macroend',
    '!macro removeFiles',
    ...paths.map((path) => `Delete ${there(path)}`),
    '!macroend',
    '!macro removeFolders',
    ...inner.map((folder) => `RMDir ${there(folder)}`),
    '!macroend',
  ].join('\n')
}
