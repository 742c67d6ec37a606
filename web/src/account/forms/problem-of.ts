import type { ServiceRefusal } from '../../../../protocol/service.ts'

/** What was wrong with one field of a refused form, as one text. */
export function problemOf(
  refusal: ServiceRefusal | null | undefined,
  field: string,
): string | undefined {
  const problem = refusal?.fields?.[field]
  return typeof problem === 'object' ? problem.join(' ') : problem
}

/** What is said about the whole form, when no field of it says more. */
export const generalProblem = (refusal: ServiceRefusal | null): string | undefined =>
  refusal?.fields ? undefined : refusal?.error
