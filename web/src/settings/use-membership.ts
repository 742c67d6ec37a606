import { isRecord } from '../../../engine/records.ts'
import { useAnswer } from '../service/use-answer.ts'
import type { Allowance, OwnedItem } from './TableOptionsForm.tsx'

interface Membership {
  allowance: Allowance | null
  /** What may be lent to a table; null until that is known. */
  owns: readonly OwnedItem[] | null
}

/** What whoever is signed in may lend; null until it is known, and nothing where nobody answers. */
export function useLendable(signedIn: boolean): readonly OwnedItem[] | null {
  const answer = useAnswer(signedIn ? '/api/auth/owns' : null)
  if (!signedIn) return []
  if (isRecord(answer) && Array.isArray(answer.owns)) return answer.owns
  return answer === undefined ? null : []
}

/** What whoever is signed in here may do and owns. Where there are no accounts, that is nobody. */
export function useMembership(): Membership {
  const config = useAnswer('/api/auth/config')
  const enabled = isRecord(config) && config.enabled === true
  const me = useAnswer(enabled ? '/api/auth/me' : null)
  const owns = useLendable(enabled)
  return {
    allowance: isRecord(me) && isRecord(me.allowance) ? me.allowance : null,
    owns: config === undefined ? null : owns,
  }
}
