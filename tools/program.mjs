// The whole program as an update carries it and an installer installs it: a few plain files in one folder. The
// libraries are inside the scripts, because an update can't carry their folders, whose names have an "@".
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { env } from 'node:process'
import { build } from 'esbuild'
import { buildLauncher } from './launcher.mjs'
import { ROOT } from './prepare.mjs'

/** What is loaded by its name while the app runs, and so stays a file of its own. */
const DESKTOP = ['boot', 'main', 'close', 'update/trusted-keys'].map((name) => `desktop/${name}.ts`)
const SERVER_WINGS = ['ground', 'play', 'service', 'server']

/**
 * Server and page must have been built before. What lay in the folder is gone. An installer writes down its own number,
 * by which the app knows that it was installed.
 */
export async function assemble(folder, version, installerVersion) {
  rmSync(folder, { recursive: true, force: true })
  mkdirSync(folder, { recursive: true })
  await bundleApp(join(folder, 'desktop'))
  // A thread's file is looked for beside the script that starts it.
  await bundle(join(folder, 'server'), ['server/start.ts', ...threads()], {
    first: "process.env.NODE_ENV ??= 'production';",
  })
  for (const built of [join('web', 'dist'), join('build', 'pages')]) {
    cpSync(built, join(folder, built), { recursive: true })
  }
  cpSync('systems', join(folder, 'systems'), {
    recursive: true,
    filter: (path) => path === 'systems' || /\.(system|bestiary)\.json$|\.assets\b/.test(path),
  })
  const { name, license } = manifest()
  const about = { name, version, installerVersion, private: true, license, type: 'module' }
  writeFileSync(join(folder, 'package.json'), JSON.stringify(about, null, 2))
  writeFileSync(join(folder, 'licences.txt'), licences())
}

/** The app's own scripts and its first page. */
export async function bundleApp(folder) {
  await bundle(folder, DESKTOP)
  await buildLauncher(join(folder, 'launcher'))
}

/** Each entry becomes one file, named after it. */
export async function bundle(folder, entryPoints, { first = '', plugins = [] } = {}) {
  await build({
    absWorkingDir: ROOT,
    entryPoints: entryPoints.map((file) => ({ in: file, out: basename(file, '.ts') })),
    outdir: folder,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    // Names stay, so that what people send us when something fell over can be read.
    minifySyntax: true,
    minifyWhitespace: true,
    legalComments: 'none',
    // The page was built for the same service. The pages of a server at home name whoever runs that.
    define: {
      'process.env.QUORVELL_BUILT_FOR': JSON.stringify(env.QUORVELL_SERVICE ?? ''),
      'process.env.QUORVELL_BUILT_BY': JSON.stringify(env.QUORVELL_OPERATOR ?? ''),
      'process.env.QUORVELL_BUILDERS_EMAIL': JSON.stringify(env.QUORVELL_SUPPORT_EMAIL ?? ''),
      'process.env.QUORVELL_UPDATE_KEYS': JSON.stringify(env.QUORVELL_UPDATE_KEYS ?? ''),
    },
    // Older libraries ask for Node's own while they are loaded.
    banner: {
      js: `import { createRequire } from 'node:module'; const require = createRequire(import.meta.url); ${first}`,
    },
    logLevel: 'warning',
    plugins,
  })
}

export function manifest() {
  return JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'))
}

function threads() {
  return SERVER_WINGS.flatMap((wing) =>
    readdirSync(wing, { recursive: true })
      .map((file) => join(wing, String(file)))
      .filter((file) => file.endsWith('-thread.ts')),
  )
}

/** Their authors ask for no more than that these texts go wherever their work goes. */
function licences() {
  const { packages } = JSON.parse(readFileSync('package-lock.json', 'utf8'))
  return Object.entries(packages)
    .filter(([place, { dev, optional }]) => place && !dev && !optional)
    .map(([place, { version }]) => {
      const file = readdirSync(place).find((name) => /^licen[cs]e/i.test(name))
      if (!file) throw new Error(`${place} comes without its licence.`)
      const name = place.replace(/^.*node_modules\//, '')
      return `${name} ${version}\n\n${readFileSync(join(place, file), 'utf8').trim()}\n`
    })
    .join(`\n${'-'.repeat(78)}\n\n`)
}
