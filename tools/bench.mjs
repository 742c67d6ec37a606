// `npm run bench`: runs every `*.bench.ts` of the project, each in a process of its own, so that one
// doesn't warm up or slow down the next. With words after it, only the files whose path holds one of them.
import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { checkNode, install } from './prepare.mjs'

checkNode()
install()

const OUTSIDE = new Set(['node_modules', 'build', 'dist', 'data'])
const wanted = process.argv.slice(2)

const files = readdirSync('.', { withFileTypes: true })
  .filter((wing) => wing.isDirectory() && !wing.name.startsWith('.') && !OUTSIDE.has(wing.name))
  .flatMap(({ name: wing }) =>
    readdirSync(wing, { recursive: true })
      .map((name) => join(wing, String(name)))
      .filter((file) => file.endsWith('.bench.ts') && !file.includes('node_modules')),
  )
  .filter((file) => wanted.length === 0 || wanted.some((word) => file.includes(word)))

let missed = false
for (const file of ['tools/baseline.ts', ...files.sort()]) {
  console.log(`\n${file}`)
  const run = spawnSync(process.execPath, ['--import', 'tsx', file], {
    stdio: 'inherit',
    env: { ...process.env, NODE_ENV: 'production' },
  })
  missed ||= run.status !== 0
}
process.exitCode = missed ? 1 : 0
