import type { Express } from 'express'
import { addressKey } from '../../ground/http/addresses.ts'
import { jsonBody } from '../../ground/http/bodies.ts'
import { record, text, trimmed } from '../../ground/input/read.ts'
import { AttemptLimiter } from '../../ground/limits/attempt-limiter.ts'
import type { Core } from '../../play/core.ts'
import { maskEmail } from '../../service/accounts/public-account.ts'

const MINUTE = 60_000
const EMAIL = /^[^@\s]+@[^@\s]+\.[^@\s]+$/
const SHORTEST = 10

/** The help form. It counts what is sent, not what is refused. */
export function mountSupport(app: Express, core: Pick<Core, 'accounts' | 'tickets'>): void {
  const limiter = new AttemptLimiter({ max: 5, windowMs: 60 * MINUTE, lockMs: 10 * MINUTE })

  app.post('/api/support', jsonBody('20kb'), (request, response) => {
    const from = addressKey(request)
    const refuse = (status: number, error: string) => void response.status(status).json({ error })
    if (limiter.wait(from) > 0) {
      return refuse(429, 'You’ve sent a few already. Give it a few minutes.')
    }
    const sent = record(request.body)
    const account = core.accounts.accountFromRequest(request)
    const body = trimmed(sent.body)
    const email = (text(sent.email) || account?.email || '').trim()
    if (body.length < SHORTEST) return refuse(400, 'Tell us a bit more about what happened.')
    if (!EMAIL.test(email)) return refuse(400, 'We need an address to reply to.')
    limiter.fail(from)
    const ticket = core.tickets.openTicket({
      subject: text(sent.subject),
      body,
      email,
      username: account?.username ?? null,
      accountId: account?.id ?? null,
      url: text(sent.url),
    })
    console.log(`  Support: ${ticket.id} from ${account?.username ?? maskEmail(email)}`)
    response.json({ ok: true, id: ticket.id })
  })
}
