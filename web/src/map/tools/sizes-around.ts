import { MAX_TOKEN_SIZE } from '../../../../protocol/index.ts'

/** The next smaller and the next larger size; a player has only `allowed` ones, a GM, with null, any. */
export function sizesAround(size: number, allowed: number[] | null) {
  const smaller = allowed ? allowed.findLast((each) => each < size) : size - 1
  const bigger = allowed ? allowed.find((each) => each > size) : size + 1
  return {
    smaller: smaller && smaller >= 1 ? smaller : null,
    bigger: bigger && bigger <= MAX_TOKEN_SIZE ? bigger : null,
  }
}
