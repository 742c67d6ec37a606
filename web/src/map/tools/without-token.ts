import { NEW_CHARACTER_NAME } from '../../../../engine/terms.ts'
import {
  type CombatantView,
  MAX_TOKEN_NAME,
  type PlayerRecord,
  type TokenView,
} from '../../../../protocol/index.ts'

/** Who a token stands for. Until a character is made, that is its player. */
export const nameOf = ({ character, name }: PlayerRecord): string => character || name

/** Everybody who plays and has no token on the map yet. A GM plays once their character has a name. */
export function withoutToken(
  players: PlayerRecord[],
  tokens: Pick<TokenView, 'seatId'>[],
): PlayerRecord[] {
  const placed = new Set(tokens.map(({ seatId }) => seatId))
  const plays = ({ isGM, character }: PlayerRecord) =>
    !isGM || (character !== null && character !== NEW_CHARACTER_NAME)
  return players.filter((player) => !placed.has(player.id) && plays(player))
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
