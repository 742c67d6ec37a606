// Where the payment processor tells what happened. Nobody becomes a paying member in any other way, and anybody can
// send something here: nothing of it is read before its signature holds.
import type { Express } from 'express'
import { rawBody } from '../../ground/http/bodies.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { Turns } from '../../ground/limits/turns.ts'
import { hear } from './heard.ts'
import { cancelWithPaddle } from './paddle/calls.ts'
import { type Meaning, meaningOf } from './paddle/events.ts'
import { verify } from './paddle/signature.ts'
import { stopLeftovers } from './renewals.ts'
import type { Till } from './till.ts'

const MAX_BODY = 512 * 1024

/** Ahead of the site's own parser, for what was signed are the bytes as they came. */
export function mountWebhook(app: Pick<Express, 'post'>, till: Till): void {
  // Twice the same at once would both be new.
  const turns = new Turns()

  app.post('/api/paddle/webhook', rawBody(MAX_BODY), async (request, response) => {
    const body = Buffer.isBuffer(request.body) ? request.body : Buffer.alloc(0)
    const refuse = (status: number, why: string) => {
      console.error(`  Paddle: ${why}.`)
      response.status(status).json({ error: 'no' })
    }
    const signature = request.headers['paddle-signature']
    const verdict = verify(body, signature, till.settings?.webhookSecret)
    if (!verdict.ok) return refuse(400, `a webhook was refused (${verdict.why})`)
    let event: unknown
    try {
      event = JSON.parse(body.toString('utf8'))
    } catch {
      return refuse(400, 'a signed webhook was not JSON')
    }
    const meaning = meaningOf(event)
    if (!meaning) {
      response.json({ ok: true, ignored: true })
      return
    }
    try {
      if (till.shop.broken) throw new Error('the shop’s orders can’t be read')
      const { answer, stray } = await turns.take(meaning.accountId ?? '', () => hear(till, meaning))
      response.json(answer)
      await stopUnwanted(till, meaning, stray)
    } catch (fault) {
      const why = `a webhook could not be handled (${reasonOf(fault)})`
      if (response.headersSent) console.error(`  Paddle: ${why}.`)
      else refuse(500, why)
    }
  })
}

/** The processor waits for its answer no longer than a few seconds, so it is asked for nothing before it has one. */
async function stopUnwanted(
  till: Till,
  { accountId }: Meaning,
  stray: string | null | undefined,
): Promise<void> {
  const id = accountId ?? ''
  const left = await stopLeftovers(till, id)
  if (stray && !(await cancelWithPaddle(till.settings, stray)).ok) left.push(stray)
  const whose = till.accounts.peek(id)?.username ?? id
  for (const paddleId of left) till.audit.write('paddle', 'not-stopped', whose, paddleId)
}
