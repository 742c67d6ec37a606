import { sanitizeCharacter } from '../../engine/index.ts'
import type { Character, Pack, Sheet } from '../../engine/types.ts'
import { number, record, type Untrusted } from '../../ground/input/read.ts'
import { type Answer, refuse } from '../../protocol/index.ts'
import { rollFormula } from '../dice/roll.ts'
import { speaker } from '../tables/announce.ts'
import { heldBy, NO_CHARACTER } from '../tables/seats.ts'
import { changeCharacter, withValues } from './change-character.ts'
import { type Deed, type SheetCore, signed } from './deed.ts'
import { readChoices } from './level-choices.ts'

export function levelUp(
  core: SheetCore,
  deed: Deed,
  payload: Untrusted,
): Answer<{ level: number; gain: number; die: number }> {
  const rules = core.packFor(deed.room.systemId)?.leveling
  if (!rules) return refuse('This game system has no Level Up.')
  const held = heldBy(core, deed.room, deed.owner)
  if (!held) return NO_CHARACTER
  const { pack, character } = held
  const level = Math.floor(number(character.fields[rules.field]) ?? 0) || 1
  if (level >= rules.max) return refuse(`${character.name} is already level ${rules.max}.`)
  const before = core.resolveCharacter(pack, character)
  const plan = before.leveling
  if (!plan || plan.hitDie < 1 || plan.hitDie > 100) {
    return refuse('No hit die yet — choose a class first.')
  }
  const next = level + 1
  const chosen = readChoices(pack, character, next, plan.choices, record(payload.choices))
  if ('error' in chosen) return chosen

  const rolls = payload.method === 'roll'
  const die = rolls ? rollHitPoints(core, deed, character.name, next, plan.hitDie) : plan.average
  // A level gives at least the minimum once what it always adds is counted.
  const recorded = Math.max(die, plan.minimum - plan.perLevel)
  const method = rules.methodValues[rolls ? 'roll' : 'average']
  const row = {
    [rules.levelColumn]: next,
    [rules.rollColumn]: recorded,
    ...(rules.methodColumn && method !== undefined && { [rules.methodColumn]: method }),
  }
  const rows = (chosen.character.lists[rules.list] ?? []).filter(
    (each) => each[rules.levelColumn] !== next,
  )
  const levelled = {
    ...chosen.character,
    fields: withValues(chosen.character.fields, { [rules.field]: next }),
    lists: withValues(chosen.character.lists, { [rules.list]: [...rows, row] }),
  }
  const { grown, said } = growPools(core, pack, levelled, before)
  changeCharacter(core, deed.room, deed.owner, grown)
  core.broadcast(deed.room, {
    type: 'system',
    text: [
      `${character.name} reached level ${next}${said.length > 0 ? ` (${said.join(', ')})` : ''}.`,
      `Hit points: ${rolls ? `rolled ${die}` : `average ${die}`} on a d${plan.hitDie}${signed(plan.perLevel)} = ${recorded + plan.perLevel}.`,
      ...chosen.said.map((each) => `${each}.`),
    ].join(' '),
  })
  return { ok: true, level: next, gain: recorded + plan.perLevel, die }
}

function rollHitPoints(
  core: SheetCore,
  deed: Deed,
  character: string,
  level: number,
  sides: number,
): number {
  const rolled = rollFormula(`1d${sides}`)
  // A die of one side has nothing to roll.
  if ('error' in rolled) return 1
  core.broadcast(deed.room, {
    type: 'roll',
    ...speaker(deed.by),
    character,
    label: `Level ${level} hit points`,
    ...rolled,
    secret: false,
  })
  return rolled.total
}

/** Pools that grow with the level keep what was spent of them. */
function growPools(
  core: SheetCore,
  pack: Pack,
  levelled: Character,
  before: Sheet,
): { grown: Character; said: string[] } {
  const after = core.resolveCharacter(pack, sanitizeCharacter(pack, levelled))
  const said: string[] = []
  const values: Record<string, { value: number }> = {}
  for (const key of pack.leveling?.grow ?? []) {
    const old = before.resources.find((each) => each.key === key)
    const now = after.resources.find((each) => each.key === key)
    const gain = (now?.max ?? 0) - (old?.max ?? 0)
    if (!old || !now || gain === 0) continue
    values[key] = { value: Math.max(0, old.value + gain) }
    said.push(`${gain > 0 ? '+' : ''}${gain} ${now.name}`)
  }
  return { grown: { ...levelled, resources: withValues(levelled.resources, values) }, said }
}
