import {
  blankCharacter,
  loadPack,
  resolveCharacter,
  sanitizeCharacter,
} from '../../engine/index.ts'
import type { Character, LoadResult, Problem } from '../../engine/types.ts'
import { isRecord, type Untrusted } from '../../ground/input/read.ts'
import { packText } from '../../ground/packs/pack-files.ts'
import { compileCombat } from '../../play/combat/rules.ts'
import type { CombatRules } from '../../play/combat/types.ts'
import { publicSheet } from '../../play/packs/registry.ts'
import { characterFrom } from '../../play/store/shapes/character.ts'
import type { DraftProblem, Verdict } from '../../protocol/index.ts'

interface Compiled {
  text: string
  loaded: LoadResult
  rules: CombatRules | null
}

const UNREADABLE: Verdict = {
  ok: false,
  problems: [{ path: '', severity: 'error', message: 'That draft could not be read.' }],
}

export type Judge = ReturnType<typeof makeJudge>

/**
 * Says whether a draft works, and shows the sheet of somebody who plays it. The last draft stays compiled: whoever
 * plays with its sheet has it checked at every change, beside tables that wait meanwhile.
 */
export function makeJudge() {
  let last: Compiled | null = null

  return function judge(draft: unknown, wanted?: unknown): Verdict {
    const text = isRecord(draft) ? textOf(draft) : null
    if (text === null) return UNREADABLE
    if (last?.text !== text) last = compile(text)

    const { loaded, rules } = last
    const problems = loaded.problems.map(forTheForm)
    if (!loaded.ok) return { ok: false, problems }
    const { pack } = loaded
    const given = characterFrom(wanted)
    const character = given?.systemId === pack.id ? given : blankCharacter(pack)
    const fitting = sanitizeCharacter(pack, character)
    // The scale isn't remembered: a table may play by other rules under the same id.
    const sheet = publicSheet(resolveCharacter(pack, fitting), rules, null)
    return { ok: true, problems, sheet, character: completed(character, fitting) }
  }
}

/** The character as it was given, with whatever it lacks. `fitting` may be cut by a limit that is half typed. */
function completed(given: Character, fitting: Character): Character {
  return {
    ...given,
    fields: { ...fitting.fields, ...given.fields },
    attributes: { ...fitting.attributes, ...given.attributes },
    skills: { ...fitting.skills, ...given.skills },
    resources: { ...fitting.resources, ...given.resources },
    lists: { ...fitting.lists, ...given.lists },
  }
}

/** Null for lists within lists so deep that nothing could write them into a file. */
function textOf(draft: Untrusted): string | null {
  try {
    return packText(draft)
  } catch {
    return null
  }
}

function compile(text: string): Compiled {
  const loaded = loadPack(text)
  return { text, loaded, rules: loaded.ok ? compileCombat(loaded.pack) : null }
}

/** The form finds the box by the path; lines and columns are for those who edit the file. */
function forTheForm({ path, severity, message, hint }: Problem): DraftProblem {
  return { path, severity, message, hint: hint ?? null }
}
