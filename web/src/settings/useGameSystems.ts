import { useAnswer } from '../app/useAnswer.ts'

/** A game system that a table here may be started with. */
export interface GameSystem {
  id: string
  name: string
  /** "yours": made on this server. */
  source: string
}

/** Null until the server has told. */
export function useGameSystems(): readonly GameSystem[] | null {
  const answer = useAnswer('/api/systems')
  return Array.isArray(answer) ? answer : null
}
