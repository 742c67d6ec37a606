// Languages, and the tools somebody can be good with.
import { type Entry, entry } from './entry.ts'
import type { Facts } from './facts.ts'
import { capital, keyOf, listed } from './words.ts'

export function languages(facts: Facts): Entry[] {
  return facts.languages.map((of) =>
    entry({
      key: keyOf(of.key),
      name: of.name,
      group: `${capital(of.category)} languages`,
      description: of.dialects && `Dialects: ${listed(of.dialects)}.`,
    }),
  )
}

export function tools(facts: Facts): Entry[] {
  return facts.gear
    .filter((of) => of.ability)
    .flatMap((of) => {
      const uses = (of.utilize ?? []).map(({ use, dc }) => `${use} (DC ${dc})`).join(', ')
      const names = of.variants ? of.variants.map((one) => one.name) : [of.name]
      return names.map((name) => ({
        key: keyOf(of.variants ? `${of.key} ${name}` : of.key),
        name,
        group: of.variants ? `${of.name}s` : capital(of.category),
        ability: of.ability,
        description: `${uses}.`,
      }))
    })
}
