// `npm run dev`: the page with hot reload, beside a server that starts again whenever it changes.
import { spawn } from 'node:child_process'
import { bin, checkNode, install } from './prepare.mjs'

checkNode()
install()

const children = []
function start(command, args, output = 'inherit') {
  const child = spawn(command, args, {
    stdio: ['inherit', output, 'inherit'],
    shell: process.platform === 'win32',
  })
  child.on('exit', stopAll)
  children.push(child)
  return child
}
function stopAll() {
  for (const child of children) child.kill()
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stopAll)

start(bin('vite'), ['web'])
start(process.execPath, ['tools/pages.mjs', '--watch'])
// The compiler is quicker than loading the sources as they are, and says what is wrong with their types.
const compiler = start(
  bin('tsc'),
  ['-p', 'tsconfig.build.json', '--watch', '--preserveWatchOutput'],
  'pipe',
)
compiler.stdout.pipe(process.stdout)
compiler.stdout.once('data', function waitForFirstBuild(text) {
  if (!String(text).includes('Watching for file changes')) {
    compiler.stdout.once('data', waitForFirstBuild)
    return
  }
  start(process.execPath, ['--watch', '--watch-preserve-output', 'build/server/start.js'])
})
