import type { PlayerRecord, TokenView } from '../../../../protocol/index.ts'

/** What a character is called before its player names it. */
const UNNAMED = 'New Character'

/** Who a token stands for; characters that nobody has named yet would all look alike. */
export const nameOf = ({ character, name }: PlayerRecord): string =>
  character && character !== UNNAMED ? character : name

/** Everybody who plays somebody and has no token on the map yet. A GM plays somebody once that has a name. */
export function withoutToken(
  players: PlayerRecord[],
  tokens: Pick<TokenView, 'seatId'>[],
): PlayerRecord[] {
  const placed = new Set(tokens.map(({ seatId }) => seatId))
  return players.filter(
    ({ id, isGM, character }) => !placed.has(id) && (!isGM || (character && character !== UNNAMED)),
  )
}
