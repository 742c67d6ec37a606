// `npm test`: types, lint, format and every test. With --static, only what needs no running program.
import { ensureChromium } from './chromium.mjs'
import { bin, build, checkNode, install, run, stop } from './prepare.mjs'
import { ensureWindows } from './windows-tools.mjs'

checkNode()
install()
for (const project of ['tsconfig.json', 'tsconfig.shared.json', 'web/tsconfig.json']) {
  run(`Types: ${project}`, bin('tsc'), ['-p', project])
}
run('Lint and format', bin('biome'), ['ci', '.'])
if (!process.argv.includes('--static')) {
  ensureChromium(stop)
  ensureWindows()
  build()
  run('Tests', bin('vitest'), ['run'])
}
