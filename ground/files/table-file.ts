import { record } from '../input/read.ts'
import { isText, listOf, matching, shape } from '../input/shape.ts'

/** Without one nobody could ever sit there again. */
export const hasToken = shape<{ token: string }>({ token: matching(/./s) })

const isPassword = shape<{ salt: string; hash: string }>({ salt: isText, hash: isText })

/**
 * Why a saved table must not be opened, since whatever is played next would be written over it; null when it may. Any
 * other slip in it costs that entry alone.
 */
export function faultOfTable(saved: unknown): string | null {
  const { id, seats = [], setAside = [], password } = record(saved)
  if (!isText(id)) return 'it holds no table'
  if (!Array.isArray(seats) || !Array.isArray(setAside)) return 'its seats can’t be read'
  if (!listOf(hasToken)(seats)) return 'it holds a seat without a token'
  return password && !isPassword(password) ? 'its password can’t be read' : null
}
