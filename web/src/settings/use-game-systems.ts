import { useAnswer } from '../service/use-answer.ts'

/** A game system that a table here may be started with. */
export interface GameSystem {
  id: string
  name: string
  version: string
  /** "yours": made on this server. */
  source: string
}

/** Undefined until the server has told, null when it doesn't. */
export function useGameSystems(): readonly GameSystem[] | null | undefined {
  const answer = useAnswer('/api/systems')
  if (answer === undefined) return undefined
  return Array.isArray(answer) ? answer : null
}
