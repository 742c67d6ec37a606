import { NEW_CHARACTER_NAME } from '../../../../engine/terms.ts'
import {
  type CombatantView,
  MAX_TOKEN_NAME,
  type PlayerRecord,
  type TokenView,
} from '../../../../protocol/index.ts'

const heroOf = ({ character }: PlayerRecord): string | null =>
  character === NEW_CHARACTER_NAME ? null : character

/** Who a token stands for. Until a character has a name, that is its player. */
export const nameOf = (player: PlayerRecord): string => heroOf(player) || player.name

/** Everybody who plays and has no token on the map yet. A GM plays once their character has a name. */
export function withoutToken(
  players: PlayerRecord[],
  tokens: Pick<TokenView, 'seatId'>[],
): PlayerRecord[] {
  const placed = new Set(tokens.map(({ seatId }) => seatId))
  return players.filter((each) => !placed.has(each.id) && (!each.isGM || heroOf(each)))
}

/** The creatures of the fight that have no token on the map yet, called as a token of theirs would be. */
export function creaturesWithoutToken(
  combatants: Pick<CombatantView, 'id' | 'kind' | 'name'>[],
  tokens: Pick<TokenView, 'combatantId'>[],
): { id: string; label: string }[] {
  const placed = new Set(tokens.map(({ combatantId }) => combatantId))
  return combatants
    .filter(({ id, kind }) => kind === 'monster' && !placed.has(id))
    .map(({ id, name }) => ({ id, label: name.slice(0, MAX_TOKEN_NAME) }))
}
