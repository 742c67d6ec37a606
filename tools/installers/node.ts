// The Node that an installer brings along. It comes from the registry by its number and is held to the hash that was
// written down here, whichever one runs this tool.
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { env } from 'node:process'

type Build = 'win-x64' | 'linux-x64' | 'linux-arm64'

interface Release {
  version: string
  /** Of the packages, as SHA-512 in base64. */
  hashes: Partial<Record<Build, string>>
}

/** The newest with long support is for people. The other one runs where Windows is only imitated, as in our tests. */
const RELEASES: Record<string, Release> = {
  26: {
    version: '26.15.0',
    hashes: {
      'win-x64':
        'XeXugBYBWhPL0sp1CVGZC69td/Lx6y+XFA2Z/YNA1WqFuTNSwS5097YkK0TavOG62xp4T4uZSg/2GS9nnVU2ZA==',
      'linux-x64':
        'vNSjNltzqGz+qrKUUnPfss+HztbcJUzS4FRLlC+FDiiZ+jIxBkUwqr4yyFlSuop2fKQIdmUPTsssIs+gHT3x9Q==',
      'linux-arm64':
        'fWMiHwDIwgnhWAH0i+m5H005V231HOdlePzjJ5yvShRlfkC+7vqAv87FyfNPaCQ2bgOCPZFcHIZhwtbrZfK+gA==',
    },
  },
  22: {
    version: '22.24.0',
    hashes: {
      'win-x64':
        'kcGI+31u7rooH/vOQqZI5LE3VgMqc9HtShJFJUS66gOHkkQtA15jDr0ZTKKdRRQh0U8UMFr3pTEhtyLyb855RA==',
      'linux-x64':
        'vZYPlB3Ivt4JXaj4/JyQy3FOgL8BrEwEoNMhjDA5NgzfkuuoYq3alI41jqdAMjOXbTp1Uc4mLtkU4YJFeVkKIw==',
    },
  },
}

const CACHE = join('.cache', 'node')

export interface Node {
  program: string
  /** Where it came with one. */
  licence: string
}

/** Downloaded once. `QUORVELL_NODE` names another release than the newest. */
export function nodeFor(build: Build, release = env.QUORVELL_NODE || '26'): Node {
  const { version, hashes } = RELEASES[release] ?? {}
  const hash = hashes?.[build]
  if (!version || !hash) throw new Error(`There is no Node ${release} for ${build}.`)
  const name = `node-${build}-${version}`
  const folder = join(CACHE, name)
  const program = join(folder, 'bin', build === 'win-x64' ? 'node.exe' : 'node')
  if (!existsSync(program)) fetchNode(`node-${build}@${version}`, `${name}.tgz`, hash, folder)
  return { program, licence: join(folder, 'LICENSE') }
}

function fetchNode(wanted: string, file: string, hash: string, folder: string): void {
  console.log(`\n▸ Fetching ${wanted}`)
  const unfinished = `${folder}.part`
  rmSync(unfinished, { recursive: true, force: true })
  mkdirSync(unfinished, { recursive: true })
  execFileSync('npm', ['pack', '--silent', '--pack-destination', CACHE, wanted], {
    stdio: ['ignore', 'ignore', 'inherit'],
  })
  const packed = join(CACHE, file)
  const found = createHash('sha512').update(readFileSync(packed)).digest('base64')
  if (found !== hash) throw new Error(`${wanted} isn’t the one that we know: its hash is ${found}.`)
  const needless = '--exclude=package/include'
  execFileSync('tar', ['xzf', packed, '--strip-components=1', needless, '-C', unfinished])
  renameSync(unfinished, folder)
  rmSync(packed)
}
