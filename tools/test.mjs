// `npm test`: types, lint, format and every test. With words after it, only the tests whose path holds one of them;
// with --static, only what needs no test.
import { ensureOtherBrowsers } from './other-browsers.mjs'
import { bin, checkNode, install, run } from './prepare.mjs'
import { ensureWindows } from './windows-tools.mjs'

const wanted = process.argv.slice(2)
const isStatic = wanted.includes('--static')

checkNode()
install()
if (isStatic || wanted.length === 0) {
  // Not before everything is installed: it reads one of the libraries.
  const { writePageTypes } = await import('./page-types.mjs')
  writePageTypes()
  for (const project of ['tsconfig.json', 'tsconfig.shared.json', 'web/tsconfig.json']) {
    run(`Types: ${project}`, bin('tsc'), ['-p', project])
  }
  run('Lint and format', bin('biome'), ['ci', '.'])
}
if (!isStatic) {
  // The tests in `tests/` see to everything else that they need. These are large, and each for one of them alone.
  for (const [only, ensure] of [
    ['tests/windows.test.ts', ensureWindows],
    ['tests/other-browsers.test.ts', ensureOtherBrowsers],
  ]) {
    if (wanted.length === 0 || wanted.some((word) => only.includes(word))) ensure()
  }
  run('Tests', bin('vitest'), ['run', ...wanted])
}
