// What browsers get of the pages that the server writes. `main.ts` and `main.css` in a room's `browser` folder
// become one file each, named after the room: service/cloud/browser/main.ts is build/pages/cloud.js. With --watch
// it goes on whenever one of them changes.
import { readdirSync, rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { context } from 'esbuild'
import { TARGETS } from '../web/oldest-browsers.mjs'
import { ROOT } from './prepare.mjs'

const watching = process.argv.includes('--watch')

const LIGHT = ':root[data-theme="light"]'

/** The pages take their colours from the table's own tokens, and follow the system instead of a switch. */
const tokens = {
  name: 'tokens',
  setup(build) {
    build.onLoad({ filter: /tokens\.css$/ }, async ({ path }) => {
      const [dark, light, ...more] = (await readFile(path, 'utf8')).split(LIGHT)
      const end = light?.indexOf('}') + 1
      if (!end || more.length > 0) throw new Error(`${path} should have one block for ${LIGHT}.`)
      const query = `@media (prefers-color-scheme: light) { :root:not([data-theme="dark"])${light.slice(0, end)} }`
      return { contents: dark + query + light.slice(end), loader: 'css' }
    })
    // The player page has brought the same fonts already.
    build.onResolve({ filter: /\.woff2$/ }, ({ path }) => ({
      path: `/assets/${basename(path)}`,
      external: true,
    }))
  },
}

const entryPoints = readdirSync(join(ROOT, 'service'), { recursive: true })
  .map((file) => String(file).replaceAll('\\', '/'))
  .filter((file) => /\/browser\/main\.(ts|css)$/.test(file))
  .map((file) => ({ in: join('service', file), out: dirname(dirname(file)) }))

const pages = await context({
  absWorkingDir: ROOT,
  entryPoints,
  outdir: 'build/pages',
  bundle: true,
  format: 'iife',
  target: TARGETS,
  minify: !watching,
  sourcemap: watching && 'inline',
  logLevel: 'warning',
  plugins: [tokens],
})
if (watching) {
  // What it makes is to be read by developers: the next start builds it anew.
  rmSync('.cache/pages', { force: true })
  await pages.watch()
} else {
  // What is wrong has been printed by then.
  await pages.rebuild().catch(() => {
    process.exitCode = 1
  })
  await pages.dispose()
}
