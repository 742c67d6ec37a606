// What a game system knows that can be on somebody: its conditions, and everything else that helps or hinders.
import type { EffectRequest } from '../../../protocol/index.ts'
import { catalogOf } from '../sheet/labels.ts'
import { textOption } from '../sheet/options.ts'
import type { PackEntry, PackFile } from '../sheet/pack-file.ts'

export interface EffectChoice {
  kind: EffectRequest['kind']
  entry: PackEntry
}

export interface EffectGroup {
  name: string
  choices: EffectChoice[]
}

/** Only the groups with something in them. */
export function effectGroups(pack: PackFile): EffectGroup[] {
  const group = (name: string, kind: EffectRequest['kind'], catalog: unknown) => ({
    name,
    choices: catalogOf(pack, textOption(catalog)).map((entry) => ({ kind, entry })),
  })
  return [
    group('Conditions', 'condition', pack.combat?.conditions),
    group('Effects', 'effect', pack.combat?.effects),
  ].filter(({ choices }) => choices.length > 0)
}
