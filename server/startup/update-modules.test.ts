import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { expect, test } from 'vitest'

const FILES = {
  '__scoped__one/package.json': '{"name":"@scope/one","type":"module","exports":"./main.js"}',
  '__scoped__one/main.js': "import two from 'plain'\nexport default 'one, ' + two",
  '__scoped__one/deep.js': "export default 'deep'",
  '__scoped__two/package.json': '{"name":"@scope/two","main":"lib/two.js"}',
  '__scoped__two/lib/two.js': "module.exports = 'two'",
  '__scoped__three/readme.txt': 'no manifest',
  'plain/package.json': '{"name":"plain"}',
  'plain/index.js': "module.exports = require('@scope/two')",
}

test('libraries with a scope are found in an update, whoever asks for them', () => {
  const update = mkdtempSync(join(tmpdir(), 'update-'))
  const libraries = join(update, 'node_modules')
  for (const [name, content] of Object.entries(FILES)) {
    const file = join(libraries, name)
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, content)
  }
  const start = join(update, 'start.mjs')
  const aliasing = pathToFileURL(join(import.meta.dirname, 'update-modules.ts'))
  writeFileSync(
    start,
    `import { aliasUpdateModules } from '${aliasing}'
    aliasUpdateModules(${JSON.stringify(libraries)})
    const one = await import('@scope/one')
    const deep = await import('@scope/one/deep.js')
    console.log(one.default, deep.default)`,
  )
  // Newer Nodes warn of `register`, which the oldest one needs.
  const run = spawnSync(process.execPath, ['--disable-warning=DEP0205', '--import', 'tsx', start], {
    cwd: join(import.meta.dirname, '../..'),
    encoding: 'utf8',
  })
  expect(run.stderr + run.stdout).toBe('one, two deep\n')
  rmSync(update, { recursive: true })
})
