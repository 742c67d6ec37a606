// What the bot asks of Discord, one request at a time. It tries nothing twice and logs nothing: whoever asks knows
// whether a refusal matters.
import { number, record, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import { API, USER_AGENT } from './addresses.ts'

/** Nobody who waits for one of several requests waits for minutes. */
export const PATIENCE: Milliseconds = 5000

/** Its message never holds the token. */
export class DiscordError extends Error {
  /** Left out when there was no answer. */
  readonly status: number | undefined
  /** Discord's own number for what is wrong. */
  readonly code: number | undefined
  /** In seconds, when it asks for patience. */
  readonly retryAfter: number | undefined

  constructor(
    message: string,
    status?: number,
    { code, retry_after }: Record<string, unknown> = {},
  ) {
    super(message)
    this.status = status
    this.code = number(code) ?? undefined
    this.retryAfter = number(retry_after) ?? undefined
  }
}

export function failedWith(fault: unknown, status: number): boolean {
  return fault instanceof DiscordError && fault.status === status
}

export interface Why {
  /** For the server's audit log. */
  reason?: string
}

export interface Rest {
  get(path: string): Promise<unknown>
  post(path: string, body: object, why?: Why): Promise<unknown>
  put(path: string, body?: object, why?: Why): Promise<unknown>
  /** A list for the positions of roles. */
  patch(path: string, body: object, why?: Why): Promise<unknown>
  del(path: string, why?: Why): Promise<unknown>
}

interface Options {
  base?: string
  http?: typeof fetch
}

export function discordRest(token: string, { base = API, http = fetch }: Options = {}): Rest {
  async function ask(method: string, path: string, body?: object, { reason }: Why = {}) {
    let response: Response
    let answer: unknown
    try {
      response = await http(base + path, {
        method,
        headers: {
          'User-Agent': USER_AGENT,
          Authorization: `Bot ${token}`,
          ...(body && { 'Content-Type': 'application/json' }),
          ...(reason && { 'X-Audit-Log-Reason': reason }),
        },
        ...(body && { body: JSON.stringify(body) }),
        signal: AbortSignal.timeout(PATIENCE),
      })
      const held = await response.text()
      answer = held ? readJson(held) : undefined
    } catch (fault) {
      const cause = fault instanceof Error ? fault.cause : null
      // A header that can't be sent, as with a line break in it, is repeated in the reason.
      const known = reasonOf(cause ?? fault).replaceAll(token.trim(), '…')
      throw new DiscordError(`no answer to ${method} ${path} (${known})`)
    }
    if (response.ok) return answer
    const said = text(record(answer).message).replace(/\.$/, '') || `status ${response.status}`
    throw new DiscordError(`${said} at ${method} ${path}`, response.status, record(answer))
  }

  return {
    get: (path) => ask('GET', path),
    post: (path, body, why) => ask('POST', path, body, why),
    put: (path, body, why) => ask('PUT', path, body, why),
    patch: (path, body, why) => ask('PATCH', path, body, why),
    del: (path, why) => ask('DELETE', path, undefined, why),
  }
}

/** The id of what a request made. */
export function madeBy(answer: unknown): string {
  const { id } = record(answer)
  if (typeof id === 'string' && id) return id
  throw new DiscordError('an answer without the id of what was made')
}

/** What stands before Discord answers an outage with a page. */
function readJson(held: string): unknown {
  try {
    return JSON.parse(held)
  } catch {
    return undefined
  }
}
