// Backgrounds, and the feat and tool that each brings.
import { BACKGROUND_BLURBS } from './blurbs.ts'
import { equipmentText } from './classes.ts'
import { type Entry, entry } from './entry.ts'
import type { Facts } from './facts.ts'
import { ALWAYS_ON } from './featureLine.ts'
import { abilityName, keyOf, listed } from './words.ts'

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
      tool: of.tool,
      equipment: equipmentText(of.equipment),
    }),
  )
}

export function backgroundTraits(facts: Facts): Entry[] {
  return facts.backgrounds.map((of) => {
    const plain = of.feat.replace(/ \(.*\)$/, '')
    const feat = facts.feats.find((known) => known.name === plain)
    if (!feat) throw new Error(`${of.name} brings the feat ${of.feat}, which the facts don't hold`)
    return {
      key: keyOf(`background ${of.key}`),
      name: of.feat,
      group: of.name,
      background: of.key,
      level: 1,
      actionType: ALWAYS_ON,
      description: feat.summary,
    }
  })
}
