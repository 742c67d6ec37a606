// What every command needs before it can do its own work. Plain JavaScript over Node alone: it runs before
// anything is installed, also on a Node that is too old for the rest.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)))
process.chdir(ROOT)

const OLDEST_NODE = [20, 19]

export function stop(sentence) {
  console.error(`\n  ${sentence}\n`)
  process.exit(1)
}

export function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  const [oldestMajor, oldestMinor] = OLDEST_NODE
  if (major > oldestMajor || (major === oldestMajor && minor >= oldestMinor)) return
  stop(
    `Quorvell needs Node ${OLDEST_NODE.join('.')} or newer, and this is ${process.versions.node}. Install a newer one, then try again.`,
  )
}

/** Runs a command in the open; the whole run ends with it when it fails. */
export function run(title, command, args, options = {}) {
  console.log(`\n▸ ${title}`)
  const started = Date.now()
  const done = spawnSync(command, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  if (done.error) stop(`${command} could not be run: ${done.error.message}`)
  if (done.status !== 0) process.exit(done.status ?? 1)
  console.log(`  done in ${((Date.now() - started) / 1000).toFixed(1)} s`)
}

/** Where building writes. `dist` is left free for installers. */
const BUILT = ['.', '.cache', 'build', 'node_modules', 'web/dist']

/** Whether this copy is this user's to build. */
export function mayBuild() {
  try {
    for (const place of BUILT.filter(existsSync)) accessSync(place, constants.W_OK)
    return true
  } catch {
    return false
  }
}

export const bin = (name) => join('node_modules', '.bin', name)

/** A fingerprint of files by place, size and time: enough to know that nothing was touched. */
function fingerprint(paths) {
  const hash = createHash('sha256')
  const add = (path) => {
    const about = statSync(path, { throwIfNoEntry: false })
    if (!about) return
    if (about.isDirectory()) for (const name of readdirSync(path).sort()) add(join(path, name))
    else hash.update(`${path} ${about.size} ${about.mtimeMs}\n`)
  }
  for (const path of paths) add(path)
  return hash.digest('hex')
}

/** Does a piece of work only when what it is made from has changed since the last time, or the settings that it reads. */
function whenStale(stamp, made, from, work, settings = []) {
  const now = [fingerprint(from), ...settings.map((name) => process.env[name] ?? '')]
    .join(' ')
    .trim()
  const fresh = existsSync(made) && existsSync(stamp) && readFileSync(stamp, 'utf8') === now
  if (fresh) return
  work()
  mkdirSync(dirname(stamp), { recursive: true })
  writeFileSync(stamp, now)
}

export function install() {
  if (isInstalled()) return
  run('Installing what Quorvell is built with', 'npm', [
    'ci',
    '--ignore-scripts',
    '--no-audit',
    '--no-fund',
  ])
}

/** Whoever did it: npm writes down what it has installed. */
function isInstalled() {
  const written = join('node_modules', '.package-lock.json')
  if (!existsSync(written)) return false
  const [wanted, there] = ['package-lock.json', written].map((file) => {
    const { '': _itself, ...packages } = JSON.parse(readFileSync(file, 'utf8')).packages
    return packages
  })
  return Object.entries(wanted).every(
    ([place, { version, optional }]) =>
      there[place]?.version === version || (optional && !there[place]),
  )
}

const SHARED = [
  'package-lock.json',
  'tsconfig.base.json',
  'tools/prepare.mjs',
  'web/oldest-browsers.mjs',
  'protocol',
  'engine',
]
/** Where the public service is, for a page that some other server sends, and for the app. */
const SERVICE = ['QUORVELL_SERVICE', 'QUORVELL_SERVICE_DOMAIN']
const SERVER_WINGS = ['ground', 'play', 'service', 'server']

export function build() {
  whenStale(
    '.cache/server',
    'build/server/start.js',
    [...SHARED, 'tsconfig.json', 'tsconfig.build.json', ...SERVER_WINGS],
    () => {
      rmSync('build', { recursive: true, force: true })
      run('Building the server', bin('tsc'), ['-p', 'tsconfig.build.json'])
    },
  )
  whenStale(
    '.cache/pages',
    'build/pages/page-frame.css',
    [...SHARED, 'tools/pages.mjs', 'ground/browser', 'service', 'web/src/styles', 'web/src/ui'],
    () => {
      const here = { shell: false }
      run('Building the service’s pages', process.execPath, ['tools/pages.mjs'], here)
    },
  )
  whenStale(
    '.cache/web',
    'web/dist/index.html',
    [...SHARED, 'web/index.html', 'web/vite.config.ts', 'web/public', 'web/src'],
    () => {
      // Whoever asks for it may be a test, and then the page would come with React's own checks.
      const env = { ...process.env, NODE_ENV: 'production' }
      run('Building the player page', bin('vite'), ['build', 'web', '--logLevel', 'warn'], { env })
    },
    SERVICE,
  )
}

/** The desktop app, beside the server that it starts. */
export function buildApp() {
  build()
  whenStale(
    '.cache/desktop',
    'build/desktop/main.js',
    [...SHARED, 'tools', 'ground', 'desktop', 'web/src/styles', 'web/src/ui'],
    () => {
      const here = { shell: false }
      run('Building the desktop app', process.execPath, ['tools/app.mjs'], here)
    },
    [...SERVICE, 'QUORVELL_UPDATE_KEYS'],
  )
}
