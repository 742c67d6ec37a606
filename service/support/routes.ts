import type { Express } from 'express'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import { text, trimmed } from '../../ground/input/read.ts'
import { AttemptLimiter } from '../../ground/limits/attempt-limiter.ts'
import type { Accounts, TicketDesk } from '../../play/core.ts'
import { MIN_TICKET, refuse } from '../../protocol/index.ts'
import { maskEmail } from '../accounts/public-account.ts'

const MINUTE = 60_000
const MAX_BODY = 20 * 1024
const EMAIL = /^[^@\s]+@[^@\s][^@\s.]*\.[^@\s]+$/

/** The help form. It counts what is sent, not what is refused. */
export function mountSupport(
  app: Express,
  auth: Pick<Accounts, 'accountFromRequest'>,
  tickets: Pick<TicketDesk, 'openTicket'>,
): void {
  const routes = jsonRoutes(app, (request) => auth.accountFromRequest(request))
  const limit = new AttemptLimiter({ max: 5, windowMs: 60 * MINUTE, lockMs: 10 * MINUTE })
  const slow = 'You’ve sent a few already. Give it a few minutes.'

  routes.post(
    '/api/support',
    { who: 'anyone', limit, slow, maxBody: MAX_BODY },
    async ({ subject, url, ...sent }, { from, account }) => {
      const body = trimmed(sent.body)
      const email = trimmed(sent.email) || account?.email || ''
      if (body.length < MIN_TICKET) return refuse('Tell us a bit more about what happened.')
      if (!EMAIL.test(email)) return refuse('We need an address to reply to.')
      limit.fail(from)
      const { id } = await tickets.openTicket({
        subject: text(subject),
        body,
        email,
        username: account?.username ?? null,
        accountId: account?.id ?? null,
        url: text(url),
      })
      console.log(`  Support: ${id} from ${account?.username ?? maskEmail(email)}`)
      return { ok: true, id }
    },
  )
}
