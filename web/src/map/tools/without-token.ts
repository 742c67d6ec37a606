import type { PlayerRecord, TokenView } from '../../../../protocol/index.ts'

/** Who a token stands for. Until a character is made, that is its player. */
export const nameOf = ({ character, name }: PlayerRecord): string => character || name

/** Everybody who plays and has no token on the map yet. A GM plays once their character is made. */
export function withoutToken(
  players: PlayerRecord[],
  tokens: Pick<TokenView, 'seatId'>[],
): PlayerRecord[] {
  const placed = new Set(tokens.map(({ seatId }) => seatId))
  return players.filter(({ id, isGM, character }) => !placed.has(id) && (!isGM || character))
}
