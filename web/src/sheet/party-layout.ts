// What a party card shows of a character: what the game system says, or else what its sheet begins with.
import { isRecord } from '../../../engine/records.ts'
import type { Character } from '../../../engine/types.ts'
import { isName } from './fields/fields-of.ts'
import { entryOf, fieldOf } from './labels.ts'
import { asList, keysOption, tabsOf, textOption } from './options.ts'
import type { PackFile } from './pack-file.ts'

export interface PartyLayout {
  /** Fields for the small line under the name. */
  subtitle: string[]
  resources: string[]
  /** `showIf` names a value without which the stat stays away. */
  stats: { stat: string; showIf?: string | undefined }[]
}

export function partyLayout(pack: PackFile): PartyLayout {
  const { party } = pack
  if (isRecord(party)) {
    return {
      subtitle: keysOption(party.subtitle),
      resources: keysOption(party.resources),
      stats: asList(party.stats)
        .filter(isRecord)
        .map(({ stat, showIf }) => ({ stat: String(stat), showIf: textOption(showIf) })),
    }
  }
  // Only what stands in a tab itself: what is nested deeper is rarely what a card needs.
  const sections = tabsOf(pack).flatMap((tab) => tab.sections)
  const firstOf = (type: string, option: string, count: number) =>
    keysOption(sections.find((section) => section.type === type)?.[option]).slice(0, count)
  return {
    subtitle: firstOf('identity', 'fields', 3),
    resources: firstOf('resourceBar', 'resources', 2),
    stats: firstOf('statRow', 'stats', 3).map((stat) => ({ stat })),
  }
}

export function partySubtitle(pack: PackFile, layout: PartyLayout, character: Character): string {
  return layout.subtitle
    .flatMap((key) => {
      const field = fieldOf(pack, key)
      const value = character.fields[key] ?? ''
      // It heads the card.
      if (!field || isName(field) || value === '') return []
      if (field.type === 'choice') return [entryOf(pack, field.catalog, value)?.name ?? value]
      return [field.type === 'number' ? `${field.name ?? key} ${value}` : value]
    })
    .join(' · ')
}
