// The app's first window as it is shipped: the page with its style and drawings inside, so that it opens without
// asking anybody, its script, and the page's end of the bridge.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { env } from 'node:process'
import { build } from 'esbuild'
import { ROOT } from './prepare.mjs'

const SOURCE = join(ROOT, 'desktop', 'launcher')

/** The table's own type is a download, and this page speaks in the system's. */
const noFonts = {
  name: 'no fonts',
  setup(build) {
    build.onLoad({ filter: /[\\/]@fontsource-variable[\\/]/ }, () => ({
      contents: '',
      loader: 'css',
    }))
  },
}

export async function buildLauncher(folder) {
  const { outputFiles } = await build({
    absWorkingDir: SOURCE,
    entryPoints: ['page.ts', 'page.css', 'preload.ts'],
    outdir: folder,
    write: false,
    bundle: true,
    format: 'iife',
    target: 'es2023',
    minify: true,
    define: { 'import.meta.env.QUORVELL_SERVICE': JSON.stringify(env.QUORVELL_SERVICE ?? '') },
    logLevel: 'warning',
    plugins: [noFonts],
  })
  const built = (name) => outputFiles.find(({ path }) => path.endsWith(name)).text
  mkdirSync(folder, { recursive: true })
  for (const name of ['page.js', 'preload.js']) writeFileSync(join(folder, name), built(name))
  // It stands in the window's frame and among the open programs.
  const icon = encodeURIComponent(readFileSync(join(ROOT, 'web', 'public', 'icon.svg'), 'utf8'))
  const page = readFileSync(join(SOURCE, 'index.html'), 'utf8')
    .replace('<link rel="stylesheet" href="page.css">', () => `<style>${built('page.css')}</style>`)
    .replace('href="icon.svg"', `href="data:image/svg+xml,${icon}"`)
    .replace('<img src="drawings.svg" alt="">', () =>
      readFileSync(join(SOURCE, 'drawings.svg'), 'utf8').trim(),
    )
  writeFileSync(join(folder, 'index.html'), page)
}
