import { reasonOf } from '../../ground/input/reason.ts'

const STEADY_MS = 300

/**
 * Answers after the same time, whatever the work finds and however long it goes on: only an account costs a write
 * and a mail, and the time must not tell that there is one.
 */
export async function steadyAnswer<T>(answer: T, work: () => Promise<void>): Promise<T> {
  const due = new Promise((done) => setTimeout(done, STEADY_MS))
  work().catch((fault) =>
    console.error(`  Accounts: a link couldn't be sent (${reasonOf(fault)}).`),
  )
  await due
  return answer
}
