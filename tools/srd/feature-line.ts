// A feature's line as the sheet shows it: what using it costs, the pool it spends, and what it does.
import { BONUS, type Note, REACTION } from './notes/note.ts'
import { capital } from './words.ts'

export const ALWAYS_ON = 'Always on'

const LEADING_COST = /^(Bonus Action|Reaction|Magic action)(?:, ([^:]+))?: /

export interface FeatureLine {
  actionType: string
  resource: string | undefined
  description: string
}

function leadingCost(found: RegExpExecArray): string {
  if (found[1] === BONUS || found[1] === REACTION) return found[1]
  return 'Action'
}

export function featureLine(summary: string, note: Note | undefined): FeatureLine {
  const found = LEADING_COST.exec(summary)
  const rest = found ? summary.slice(found[0].length) : summary
  const told = found?.[2] ? `For ${found[2]}: ${rest}` : capital(rest)
  return {
    actionType: note?.cost ?? (found ? leadingCost(found) : ALWAYS_ON),
    resource: note?.pool,
    description: note?.text ?? told,
  }
}
