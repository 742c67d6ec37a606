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
    [...readFileSync(file, 'utf8').matchAll(/(?:from|import)[ (]'(\.[^']+)'/g)]
      .map(([, path = '']) => join(file, '..', path).replaceAll('\\', '/'))
      .filter((known) => ALL.some((other) => other !== wing && known.startsWith(`${other}/`)))
      .filter((known) => !allowed.test(known))
      .map((known) => `${file} imports ${known}`),
  )
  expect(against).toEqual([])
})

function sources(wing: string): string[] {
  try {
    return readdirSync(wing, { recursive: true })
      .map((name) => join(wing, String(name)))
      .filter((file) => /\.tsx?$/.test(file) && !/\.(test|bench)\.|node_modules/.test(file))
  } catch {
    return []
  }
}
