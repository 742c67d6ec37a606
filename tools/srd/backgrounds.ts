// Backgrounds, and the feat and tool that each brings.
import { BACKGROUND_BLURBS } from './blurbs.ts'
import { equipmentText } from './classes.ts'
import { type Entry, entry } from './entry.ts'
import type { BackgroundFact, Facts } from './facts.ts'
import { featText } from './feats.ts'
import { ALWAYS_ON } from './feature-line.ts'
import { abilityName, keyOf, listed } from './words.ts'

/** The class whose spells the background's feat teaches: Magic Initiate (Cleric). */
function spellList(of: BackgroundFact): string | undefined {
  return /^Magic Initiate \((.+)\)$/.exec(of.feat)?.[1]
}

export function backgrounds(facts: Facts): Entry[] {
  return facts.backgrounds.map((of) =>
    entry({
      key: of.key,
      name: of.name,
      description: BACKGROUND_BLURBS[of.key],
      abilities: of.abilityChoices,
      scores: listed(of.abilityChoices.map(abilityName), 'or'),
      skills: of.skills.map(keyOf),
      trained: listed(of.skills),
      feat: of.feat,
      alert: of.feat === 'Alert',
      cantrips: spellList(of) && 2,
      tool: of.tool,
      equipment: equipmentText(of.equipment),
    }),
  )
}

export function backgroundTraits(facts: Facts): Entry[] {
  return facts.backgrounds.map((of) => {
    const plain = of.feat.replace(/ \(.*\)$/, '')
    const feat = facts.feats.find((known) => known.name === plain)
    const spells = spellList(of)
    if (!feat) throw new Error(`${of.name} brings the feat ${of.feat}, which the facts don't hold`)
    return {
      key: keyOf(`background ${of.key}`),
      name: of.feat,
      group: of.name,
      background: of.key,
      level: 1,
      actionType: ALWAYS_ON,
      description: spells
        ? `Two ${spells} cantrips and a level 1 ${spells} spell. Set the spell to Always; once per Long Rest it needs no slot.`
        : featText(feat),
    }
  })
}
