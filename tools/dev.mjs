// `npm run dev`: the page with hot reload, beside a server that starts again whenever it changes.
import { spawn } from 'node:child_process'
import { bin, checkNode, install } from './prepare.mjs'

checkNode()
install()

const children = [
  [bin('tsx'), ['watch', '--clear-screen=false', '--exclude', './data/**', 'server/start.ts']],
  [bin('vite'), ['web']],
].map(([command, args]) =>
  spawn(command, args, { stdio: 'inherit', shell: process.platform === 'win32' }),
)

function stopAll() {
  for (const child of children) child.kill()
}
for (const child of children) child.on('exit', stopAll)
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stopAll)
