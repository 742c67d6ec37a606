import { text } from '../../ground/input/read.ts'
import { refuseName } from '../../ground/language/language.ts'
import { type Answer, refuse } from '../../protocol/index.ts'
import { LIMITS } from './boards.ts'
import { clean } from './clean.ts'
import type { ForumProfile } from './records.ts'

/** Of everybody who never set anything. */
export const NO_PROFILE: ForumProfile = { status: '', avatar: null, banner: null }

/** The line under somebody's name, as they typed it. Nothing typed clears it. */
export function statusLine(typed: unknown): Answer<{ status: string }> {
  const status = clean(text(typed).replace(/\s+/g, ' '), LIMITS.status)
  const refusal = refuseName(status, 'That status')
  return refusal ? refuse(refusal) : { ok: true, status }
}
