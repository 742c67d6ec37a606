import { readFileSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import { asking } from '../../../ground/http/fixtures/asking.ts'
import { COMPONENTS } from './components.ts'
import { mountLegal } from './mount.ts'

afterEach(() => vi.unstubAllEnvs())

test('every document names whoever runs the service, as text', async () => {
  const ask = await asking((_routes, app) => mountLegal(app))
  for (const address of ['/eula', '/privacy', '/terms']) {
    vi.stubEnv('QUORVELL_OPERATOR', 'Ann <b>&</b> Sons')
    const { status, answer } = await ask(address)
    expect(status).toBe(200)
    expect(answer).toContain('Ann &lt;b&gt;&amp;&lt;/b&gt; Sons')
    vi.stubEnv('QUORVELL_OPERATOR', '')
    expect((await ask(address)).answer).toContain('the Quorvell team')
  }
})

test('the licence names every library that the program brings along, with its own licence', () => {
  const read = (file: string) => JSON.parse(readFileSync(file, 'utf8'))
  const brought = Object.keys(read('package.json').dependencies).map((name) => [
    name,
    read(`node_modules/${name}/package.json`).license,
  ])
  expect(COMPONENTS.map(([, ...component]) => component).sort()).toEqual(brought.sort())
})
