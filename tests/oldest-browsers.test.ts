// What browsers are sent, held against the published tables of what the oldest ones know. Calls are held by the
// compiler already (tools/page-types.mjs), but for those of the libraries.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Identifier } from '@mdn/browser-compat-data/types'
import postcss from 'postcss'
import { expect, test } from 'vitest'
import { lacking, tables } from '../tools/lacking.mjs'
import { type BrowserName, OLDEST } from '../web/oldest-browsers.mjs'
import { browser } from './own-browser.ts'
import { server } from './own-server.ts'

/** Without these everything can still be read and pressed. */
const ONLY_PRETTIER = [
  // How words and boxes are drawn, and how the mouse is.
  'cursor',
  'field-sizing',
  'mask-image',
  'overflow-clip-margin',
  'resize',
  'scrollbar-color',
  'scrollbar-width',
  'text-wrap',
  '::selection',
  '::-webkit-search-cancel-button',
  // Faster where it is known.
  'contain-intrinsic-height',
  'contain-intrinsic-size',
  'content-visibility',
  // The lines of two plans don't stand at one height.
  'grid-template-rows: subgrid',
  // Whoever has switched scripts off.
  '@media scripting',
  // Where it isn't known, nobody's own colours take the place of ours.
  'forced-color-adjust',
]

/** Asked for only where there is one. */
const ASKED_FOR = ['new WebTransport']

const { properties, selectors, types, 'at-rules': atRules } = tables.css
const colours = types?.color

function sent(ending: string): string[] {
  return ['web/dist/assets', 'build/pages'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith(ending))
      .map((file) => readFileSync(join(folder, file), 'utf8')),
  )
}

type Named = [name: string, entry: Identifier | undefined]

function* usedIn(css: string): Generator<Named> {
  const nodes: postcss.ChildNode[] = [...postcss.parse(css).nodes]
  for (const node of nodes) {
    // Whoever doesn't know it skips all of this, and keeps what stands before it.
    if (node.type === 'atrule' && node.name === 'supports') continue
    if ('nodes' in node) nodes.push(...(node.nodes ?? []))
    if (node.type === 'decl') yield* usedBy(node)
    if (node.type === 'atrule') {
      yield [`@${node.name}`, atRules?.[node.name]]
      for (const [, name = ''] of node.params.matchAll(/\(([a-z-]+)/g)) {
        yield [`@media ${name}`, atRules?.media?.[name]]
      }
    }
    if (node.type === 'rule') {
      if (node.parent?.type === 'rule') yield ['a rule in another', selectors?.nesting]
      for (const [sign, name = ''] of node.selector.matchAll(/::?([a-z-]+)/g)) {
        yield [sign, selectors?.[name]]
      }
    }
  }
}

function* usedBy({ prop, value, parent }: postcss.Declaration): Generator<Named> {
  for (const [, name = ''] of value.matchAll(/\b([a-z]+)\(from\b/g)) {
    yield [`${name}(from …)`, colours?.[name]?.relative_syntax]
  }
  for (const [, name = ''] of value.matchAll(/([a-z-]+)\(/g)) {
    yield [`${name}()`, types?.[name] ?? colours?.[name]]
  }
  // The build writes some under an older name too.
  if (parent?.some((other) => other.type === 'decl' && other.prop === `-webkit-${prop}`)) return
  yield [prop, properties?.[prop]]
  for (const [word] of value.matchAll(/[a-z-]+/g)) {
    yield [`${prop}: ${word}`, properties?.[prop]?.[word]]
  }
}

function* calledIn(script: string): Generator<Named> {
  const { builtins } = tables.javascript
  for (const [call, made, owner = '', name = ''] of script.matchAll(
    /\bnew ([A-Z]\w+)|\b([A-Z]\w+)\.(\w+)/g,
  )) {
    const known = (each: string) => builtins?.[each] ?? tables.api[each]
    yield [call, made ? known(made) : (known(owner)?.[name] ?? known(owner)?.[`${name}_static`])]
  }
}

/** What somebody would miss, unless it is one of these. */
function missed(used: Iterable<Named>, spared: string[]): string[] {
  const found = new Set<string>()
  for (const [name, entry] of used) {
    if (!entry?.__compat || spared.includes(name) || spared.includes(name.split(':')[0] || name))
      continue
    const browsers = lacking(entry)
    if (browsers.length > 0) found.add(`${name} (${browsers.join(', ')})`)
  }
  return [...found]
}

test('no page needs a style that the oldest browsers don’t know', () => {
  const styles = sent('.css')
  expect(styles.length).toBeGreaterThan(20)
  expect(styles.flatMap((css) => missed(usedIn(css), ONLY_PRETTIER))).toEqual([])
})

test('no page calls what the oldest browsers lack', () => {
  const scripts = sent('.js')
  expect(scripts.length).toBeGreaterThan(20)
  expect(scripts.flatMap((script) => missed(calledIn(script), ASKED_FOR))).toEqual([])
})

const releases = (name: BrowserName) =>
  Object.keys(tables.browsers[name].releases).sort((one, other) =>
    one.localeCompare(other, 'en', { numeric: true }),
  )

test.each(Object.entries(OLDEST) as [BrowserName, string][])(
  'whoever has an older %s than %s reads what the page needs, and nobody else does',
  async (name, oldest) => {
    const before = releases(name)[releases(name).indexOf(oldest) - 1] ?? ''
    for (const version of [before, oldest]) {
      // What the page asks, answered as this version would.
      const asked = {
        'offset-anchor: auto': properties?.['offset-anchor'],
        'selector(:has(a))': selectors?.has,
        'height: 1lh': types?.length?.lh,
      }
      const answers = Object.entries(asked).map(([question, entry]) => [
        question,
        entry && lacking(entry, { [name]: version }).length === 0,
      ])
      const page = await browser.open(`${server.url}/icon.svg`)
      await page.addInitScript(
        `CSS.supports = (question) => (${JSON.stringify(Object.fromEntries(answers))})[question]`,
      )
      for (const address of ['/', '/nowhere']) {
        await page.goto(server.url + address)
        const sentence = page.getByText('This browser is too old for Quorvell.')
        if (version === oldest) {
          await page.getByRole('button').first().waitFor()
          expect(await sentence.count()).toBe(0)
        } else {
          expect(await sentence.textContent()).toMatch(new RegExp(`${name}[^,]* ${oldest}`, 'i'))
        }
      }
      await page.close()
    }
  },
)
