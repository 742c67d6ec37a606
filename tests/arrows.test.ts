// Which wing may know which. An arrow the wrong way still compiles, and ties two wings together for good.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const ALL = 'protocol engine ground play service server web desktop tools tests'.split(' ')

const MAY_KNOW: Record<string, RegExp> = {
  protocol: /^engine\/(types|terms)/,
  engine: /^$/,
  ground: /^(protocol|engine)\//,
  play: /^(protocol|engine|ground)\//,
  service: /^(protocol|engine|ground)\/|^play\/core\.ts$/,
  server: /^(protocol|engine|ground|play|service)\//,
  web: /^(protocol|engine)\//,
  desktop: /^(protocol|engine|ground)\//,
}

test.each(Object.entries(MAY_KNOW))('%s knows only what it stands on', (wing, allowed) => {
  const against = sources(wing).flatMap((file) =>
    known(file)
      .filter((path) => ALL.some((other) => other !== wing && path.startsWith(`${other}/`)))
      .filter((path) => !allowed.test(path))
      .map((path) => `${file} imports ${path}`),
  )
  expect(against).toEqual([])
})

test.each([
  ['page', 'web/src'],
  ['app', 'desktop'],
])('no road through the %s’s rooms leads back to where it began', (_, wing) => {
  // A file that lies beside the rooms is one by itself.
  const room = (file: string) => file.slice(wing.length + 1).split('/', 1)[0] ?? ''
  const roads = new Map<string, Map<string, string>>()
  for (const file of sources(wing)) {
    const onward = roads.get(room(file)) ?? new Map<string, string>()
    roads.set(room(file), onward)
    for (const path of known(file)) {
      if (path.startsWith(`${wing}/`) && room(path) !== room(file)) {
        onward.set(room(path), `${file} imports ${path}`)
      }
    }
  }
  // Takes away whoever knows nobody any more; what is left knows each other in a circle.
  for (let before = -1; before !== roads.size; ) {
    before = roads.size
    for (const [from, onward] of roads) {
      if ([...onward.keys()].every((to) => !roads.has(to))) roads.delete(from)
    }
  }
  const circles = [...roads.values()].flatMap((onward) =>
    [...onward].filter(([to]) => roads.has(to)).map(([, road]) => road),
  )
  expect(circles).toEqual([])
})

/** The files that a file imports, from the root of the project. */
function known(file: string): string[] {
  return [...readFileSync(file, 'utf8').matchAll(/(?:from|import)[ (]'(\.[^']+)'/g)].map(
    ([, path = '']) => join(file, '..', path).replaceAll('\\', '/'),
  )
}

function sources(wing: string): string[] {
  try {
    return readdirSync(wing, { recursive: true })
      .map((name) => join(wing, String(name)))
      .filter((file) => /\.tsx?$/.test(file) && !/\.(test|bench)\.|node_modules/.test(file))
  } catch {
    return []
  }
}
