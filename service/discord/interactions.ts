// Where Discord tells that somebody pressed one of the bot's buttons. The address is public: nothing of a request is
// read before its signature holds, or anybody could let anybody in.
import { createPublicKey, verify as verifySignature } from 'node:crypto'
import type { Express } from 'express'
import { steadyNow } from '../../ground/clock.ts'
import { header } from '../../ground/http/addresses.ts'
import { rawBody } from '../../ground/http/bodies.ts'
import { number, record, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds, Tier } from '../../protocol/index.ts'
import { AGREE } from './layout/messages.ts'

/** Discord's numbers for what it sends … */
const PING = 1
const COMPONENT = 3
/** … and for what it is answered. */
const PONG = 1
export const REPLY = 4
/** Only whoever pressed sees the reply. */
export const EPHEMERAL = 64

const MAX_BODY = '64kb'
/** In seconds. */
const MAX_AGE = 300
/** Discord drops an answer after three seconds. */
const REPLY_WITHIN: Milliseconds = 2000

export interface Actions {
  /** Opens the server to somebody. */
  addMemberRole(user: string): Promise<void>
  /** The membership of the account that belongs to them, or null without one; their roles get that long. */
  tierFor(user: string, patience: Milliseconds): Promise<Tier | null>
  /** Where people connect their accounts, if they can. */
  connectUrl: string | null
}

export function verify(
  publicKey: string,
  signature: string,
  timestamp: string,
  body: unknown,
  now: Milliseconds = Date.now(),
): boolean {
  if (!Buffer.isBuffer(body)) return false
  if (!/^[\da-f]{64}$/i.test(publicKey) || !/^[\da-f]{128}$/i.test(signature)) return false
  const sent = number(timestamp)
  if (sent === null || Math.abs(Math.floor(now / 1000) - sent) > MAX_AGE) return false
  try {
    const x = Buffer.from(publicKey, 'hex').toString('base64url')
    const key = createPublicKey({ key: { kty: 'OKP', crv: 'Ed25519', x }, format: 'jwk' })
    const signed = Buffer.concat([Buffer.from(timestamp), body])
    return verifySignature(null, signed, key, Buffer.from(signature, 'hex'))
  } catch {
    return false
  }
}

const reply = (...lines: string[]) => ({
  type: REPLY,
  data: { content: lines.join('\n'), flags: EPHEMERAL },
})

/** The answer to everything that isn't a table's. */
export async function answer(interaction: unknown, actions: Actions): Promise<object> {
  const began = steadyNow()
  const { type, data, member, user: alone } = record(interaction)
  if (!interaction || type === PING) return { type: PONG }
  if (type !== COMPONENT) return reply('That isn’t something this bot does.')
  const user = text(record(record(member).user ?? alone).id)
  if (record(data).custom_id !== AGREE || !user) return reply('That button isn’t in use any more.')
  try {
    await actions.addMemberRole(user)
  } catch (fault) {
    console.error(`  Discord: couldn't let somebody in: ${reasonOf(fault)}`)
    return reply('Something went wrong letting you in. Please ping a ⚔\uFE0F Moderator.')
  }
  const left = began + REPLY_WITHIN - steadyNow()
  const tier = await actions.tierFor(user, left).catch(() => null)
  const welcome = [
    '✅ **Welcome in!** The whole server is open to you now.',
    'Say hi in 💬┃general, or find a table in 🎲┃looking-for-group.',
  ]
  if (tier !== null || !actions.connectUrl) return reply(...welcome)
  return reply(
    ...welcome,
    `🔗 Have a Quorvell account? Connect it so your membership shows as a role: ${actions.connectUrl}`,
  )
}

interface Interactions {
  /** Null while the buttons are off. */
  publicKey: string | null
  /** Answers what is a table's, and null for the rest. */
  tables: ((interaction: unknown) => Promise<object | null>) | null
  actions: Actions
}

/** Ahead of the site's own parser, for what was signed are the bytes as they came. */
export function mountInteractions(
  app: Pick<Express, 'post'>,
  { publicKey, tables, actions }: Interactions,
): void {
  app.post('/api/discord/interactions', rawBody(MAX_BODY), async (request, response) => {
    const refuse = (status: number, error: string) => void response.status(status).json({ error })
    if (!publicKey) return refuse(503, 'not set up')
    const body: unknown = request.body
    const signature = header(request, 'x-signature-ed25519')
    if (!verify(publicKey, signature, header(request, 'x-signature-timestamp'), body)) {
      return refuse(401, 'bad signature')
    }
    let interaction: unknown
    try {
      interaction = JSON.parse(String(body))
    } catch {
      return refuse(400, 'not JSON')
    }
    const ofTable = await tables?.(interaction).catch((fault) =>
      reply(`That didn’t work: ${reasonOf(fault)}`),
    )
    response.json(ofTable ?? (await answer(interaction, actions)))
  })
}
