// What is true on the map for a roll: who sees whom, and who stands too near. What each fact does to the roll
// is the game system's to say.
import { isRecord } from '../../engine/records.ts'
import type { Pack } from '../../engine/types.ts'
import { number } from '../../ground/input/read.ts'
import type { Grid, Token } from '../../protocol/index.ts'
import type { Facts } from '../combat/types.ts'
import type { Core } from '../core.ts'
import { heightOf } from '../map/height.ts'
import { squaresAcross } from '../map/senses.ts'
import {
  canSeeToken,
  eyeOf,
  type Scenery,
  sceneryOf,
  tokensShown,
  viewerFor,
} from '../map/sight.ts'
import { distance, type Eyes, type Point, pointInWidths } from '../map/vision.ts'
import { combatantFinder } from '../tables/combatants.ts'
import { type Combatant, DEFAULT_GRID, type Room, type Seat } from '../tables/room.ts'
import { mapOptsFor, sensesFor, sensesOfCombatant } from './senses.ts'

/** Where a game system doesn't say how near an enemy spoils a shot. */
const USUAL_MELEE = 5

/** Two tokens exactly that far apart still count, whatever rounding makes of it. */
const SLACK = 0.01

export function situationsFor(
  core: Pick<Core, 'packFor' | 'rulesFor'>,
  room: Room,
  seat: Seat,
  targetId: string | null,
  ranged: boolean,
): Facts {
  const pack = core.packFor(room.systemId)
  if (!pack || !room.encounter) return {}
  const enemy = room.encounter.combatants.find(({ id }) => id === targetId)
  const combatantOf = combatantFinder(room)
  const own = room.tokens.find(({ seatId }) => seatId === seat.id)
  const target = enemy && room.tokens.find((token) => combatantOf(token) === enemy)
  const tall = heightOf(room.id, room)
  const facts: Facts = {}

  if (enemy) {
    const scenery = sceneryOf(room, tall)
    const theirEyes = sensesOfCombatant(core, room, enemy)
    const seenThrough = {
      attacker: seesThrough(scenery, theirEyes, target, own),
      target: seesThrough(scenery, sensesFor(core, room, seat.id), own, target),
    }
    if (seenThrough.attacker || seenThrough.target) facts.seenThrough = seenThrough
    if (own && target) {
      const rules = mapOptsFor(core, room, combatantOf)
      const shownTo = tokensShown(scenery, room.tokens, [target], rules)
      facts.targetUnseen = !seat.isGM && shownTo(seat.id).length === 0
      const eyes = viewerFor(target, theirEyes)
      facts.attackerUnseen =
        eyes.blind ||
        (rules.invisibleOf(own) && !eyes.seeInvisible) ||
        !canSeeToken(scenery, [eyeOf(scenery, eyes)], own)
    }
  }
  if (own && ranged) {
    const within = meleeDistance(pack) + SLACK
    const isHostile = hostilityTo(combatantOf(own))
    facts.rangedInMelee = room.tokens.some((token) => {
      const combatant = combatantOf(token)
      return (
        combatant &&
        isHostile(combatant) &&
        feetBetween(room.grid, pointInWidths(own, tall), pointInWidths(token, tall)) <= within
      )
    })
  }
  return facts
}

/** Whether these eyes see somebody who may be invisible. Without tokens nothing lies between the two. */
function seesThrough(
  scenery: Scenery,
  eyes: Eyes | null,
  from: Token | undefined,
  at: Token | undefined,
): boolean {
  if (!eyes?.seeInvisible || eyes.blind) return false
  return !from || !at || canSeeToken(scenery, [eyeOf(scenery, viewerFor(from, eyes))], at)
}

/** Those of the other side who can still stand in the way. */
function hostilityTo(own: Combatant | null): (other: Combatant) => boolean {
  const ownKind = own?.kind ?? 'pc'
  return (other) => other.kind !== ownKind && !(other.kind === 'monster' && other.hp <= 0)
}

function meleeDistance({ combat }: Pack): number {
  const situations = isRecord(combat?.situations) ? combat.situations : {}
  const rule = isRecord(situations.rangedInMelee) ? situations.rangedInMelee : {}
  return number(rule.within) ?? USUAL_MELEE
}

/** Of two points in widths of the map. */
function feetBetween(grid: Grid | null, a: Point, b: Point): number {
  const squares = distance(a.x, a.y, b.x, b.y) * squaresAcross(grid)
  return squares * (number(grid?.feet) || DEFAULT_GRID.feet)
}
