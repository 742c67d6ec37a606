// Shutting somebody out for a while or until it is lifted, and letting them in again.
import { number, text } from '../../ground/input/read.ts'
import {
  MAX_STAFF_REASON,
  type Milliseconds,
  refuse,
  type ServiceRefusal,
} from '../../protocol/index.ts'
import { isOwner } from '../accounts/staff/permissions.ts'
import { parseLength } from '../payments/length.ts'
import { cleanText } from '../shop/items.ts'
import { accountBy, type Desk, NOBODY, shown } from './desk.ts'

const DAY: Milliseconds = 86_400_000
const MAX_DAYS = 3650

export function mountSuspension(desk: Desk): void {
  const { routes, needs, accounts, audit, auth, ownerEmail } = desk

  routes.post(
    '/admin/api/account/moderate',
    needs('users.moderate'),
    async (payload, { account: me }) => {
      const account = accountBy(desk, payload.id)
      if (!account) return NOBODY
      const { id, username } = account
      if (payload.action === 'lift') {
        const lifted = await accounts.update(id, { suspended: null })
        if (!lifted) return NOBODY
        audit.write(me.username, 'unsuspend', username)
        return shown(desk, lifted)
      }
      if (payload.action !== 'suspend') return refuse('Suspend, or lift.')
      if (id === me.id) return refuse('That one is you.')
      if (isOwner(account, ownerEmail)) return refuse('That account owns this server.')
      const length = lengthOf(payload)
      if ('error' in length) return length
      const { until, words } = length
      const reason = cleanText(payload.reason, MAX_STAFF_REASON)
      const suspended = { until, reason, by: me.username, at: Date.now() }
      const changed = await accounts.update(id, { suspended })
      if (!changed) return NOBODY
      auth.revokeSessions(id)
      audit.write(me.username, 'suspend', username, reason ? `${words} -- ${reason}` : words)
      return shown(desk, changed)
    },
  )
}

const UNTIL_LIFTED = { until: null, words: 'until lifted' }

function lengthOf({
  length,
  days,
}: {
  length?: unknown
  days?: unknown
}): { until: Milliseconds | null; words: string } | ServiceRefusal {
  if (length !== undefined) {
    const read = parseLength(text(length))
    if ('error' in read) return refuse(read.error)
    return read.until ? { until: Date.parse(read.until), words: read.words } : UNTIL_LIFTED
  }
  if (days === undefined || days === null || days === '') return UNTIL_LIFTED
  const count = number(days)
  if (count === null || count < 1 || count > MAX_DAYS) {
    return refuse('A number of days (1 or more), or leave it empty for until lifted.')
  }
  return { until: Date.now() + count * DAY, words: `for ${count} days` }
}
