import { isRecord } from '../../../../engine/records.ts'
import { asList, textOption } from '../options.ts'
import type { PackFile, SectionLayout } from '../pack-file.ts'

/** What the skills of a section can be rolled with: its own roll first, then every other one that is for skills. */
export function skillRolls({ rollTemplates }: PackFile, { rollWith }: SectionLayout) {
  const own = textOption(rollWith)
  if (!own) return []
  const rolls = asList(rollTemplates)
    .filter(isRecord)
    .flatMap(({ key, name, appliesTo }) =>
      typeof key === 'string' && (key === own || appliesTo === 'skills')
        ? { key, name: textOption(name) ?? key }
        : [],
    )
  return rolls.sort((a, b) => Number(b.key === own) - Number(a.key === own))
}
