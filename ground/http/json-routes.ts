// The one way in which the service's JSON addresses are answered. It refuses from the headers alone before it
// takes a body in, and asks again after it: twelve slow bodies would all pass a limit of five.
import type { Request, Response, Router } from 'express'
import type {
  Answered,
  PostAddress,
  ReadAddress,
  Sent,
  ServiceReads,
  ServiceRefusal,
} from '../../protocol/index.ts'
import { record } from '../input/read.ts'
import type { AttemptLimiter } from '../limits/attempt-limiter.ts'
import { addressKey } from './addresses.ts'
import { jsonBody } from './bodies.ts'
import { refusalOfJson } from './same-site.ts'

/** Whoever sent a request. */
export interface Sender<Account> {
  request: Request
  response: Response
  /** The only form in which a visitor's address is kept. */
  from: string
  account: Account | null
}

/** The same behind a door that only members pass. */
export interface Member<Account> extends Sender<Account> {
  account: Account
}

export interface Door<Account> {
  /** "member" is whoever is signed in; a function asks for more than that. */
  who: 'anyone' | 'member' | ((account: Account) => boolean)
  /** Said to those who are signed in and may not. */
  refusal?: string
  /** What those who aren't signed in are answered, where others would read "Sign in first." */
  signedOut?: ServiceRefusal
  /** Asked by address. The handler counts, because every limit counts something else. */
  limit?: AttemptLimiter
  slow?: string
  /** In bytes. */
  maxBody?: number
  /** The right is asked before the site. */
  rightFirst?: true
}

type Rights<Account> = Pick<Door<Account>, 'who' | 'refusal' | 'signedOut'>

type Payload<Address extends PostAddress> = { [Key in keyof Sent<Address>]?: unknown }
type Reply<T> = T | ServiceRefusal | Promise<T | ServiceRefusal>

const MAX_BODY = 10 * 1024

export type JsonRoutes<Account> = ReturnType<typeof jsonRoutes<Account>>

export function jsonRoutes<Account>(
  app: Pick<Router, 'get' | 'post'>,
  signedIn: (request: Request) => Account | null,
) {
  const senderOf = (request: Request, response: Response): Sender<Account> => ({
    request,
    response,
    from: addressKey(request),
    account: signedIn(request),
  })

  function post<Address extends PostAddress>(
    address: Address,
    door: Door<Account> & { who: 'anyone' },
    handler: (payload: Payload<Address>, sender: Sender<Account>) => Reply<Answered<Address>>,
  ): void
  function post<Address extends PostAddress>(
    address: Address,
    door: Door<Account>,
    handler: (payload: Payload<Address>, sender: Member<Account>) => Reply<Answered<Address>>,
  ): void
  function post(
    address: string,
    door: Door<Account>,
    handler: (payload: Record<string, unknown>, sender: never) => Reply<object>,
  ): void {
    const maxBody = door.maxBody ?? MAX_BODY
    const refusalFor = (request: Request) => {
      const site = () => refusalOfJson(request)
      const right = () => refusalOfSender(door, signedIn(request))
      return (door.rightFirst ? (right() ?? site()) : (site() ?? right())) ?? tooMany(door, request)
    }
    app.post(
      address,
      (request, response, next) => {
        response.set('Cache-Control', 'no-store')
        const long = Number(request.headers['content-length']) > maxBody
        const refusal = long ? TOO_LARGE : refusalFor(request)
        if (refusal) refuseWith(response, refusal)
        else next()
      },
      jsonBody(maxBody),
      async (request, response) => {
        const refusal = refusalFor(request)
        if (refusal) return refuseWith(response, refusal)
        const sender: unknown = senderOf(request, response)
        send(response, await Reflect.apply(handler, null, [record(request.body), sender]))
      },
    )
  }

  function get<Address extends ReadAddress>(
    address: Address,
    door: Rights<Account> & { who: 'anyone' },
    handler: (sender: Sender<Account>) => Reply<ServiceReads[Address]>,
  ): void
  function get<Address extends ReadAddress>(
    address: Address,
    door: Rights<Account>,
    handler: (sender: Member<Account>) => Reply<ServiceReads[Address]>,
  ): void
  function get(
    address: string,
    door: Rights<Account>,
    handler: (sender: never) => Reply<object>,
  ): void {
    app.get(address, async (request, response) => {
      response.set('Cache-Control', 'no-store')
      const sender = senderOf(request, response)
      const refusal = refusalOfSender(door, sender.account)
      if (refusal) refuseWith(response, refusal)
      else send(response, await Reflect.apply(handler, null, [sender]))
    })
  }

  return { post, get }
}

const TOO_LARGE: ServiceRefusal = { status: 413, error: 'That was too large to send.' }
export const SIGN_IN_FIRST: ServiceRefusal = { status: 401, error: 'Sign in first.' }

/** For a route that answers by itself. */
export function refusalOfSender<Account>(
  { who, refusal = 'You can’t do that.', signedOut = SIGN_IN_FIRST }: Rights<Account>,
  account: Account | null,
): ServiceRefusal | null {
  if (who === 'anyone') return null
  if (!account) return signedOut
  return who === 'member' || who(account) ? null : { status: 403, error: refusal }
}

function tooMany<Account>(
  { limit, slow = 'That was a lot at once. Give it a few minutes.' }: Door<Account>,
  request: Request,
): ServiceRefusal | null {
  return limit && limit.wait(addressKey(request)) > 0 ? { status: 429, error: slow } : null
}

/** A handler that answers by itself, as with a file, has begun to by now; packed, it goes on for a while. */
function send(response: Response, answer: object): void {
  if (response.headersSent) return
  if ('error' in answer && typeof answer.error === 'string')
    refuseWith(response, { ...answer, error: answer.error })
  else response.json(answer)
}

export function refuseWith(response: Response, { status = 400, ...body }: ServiceRefusal): void {
  response.status(status).json(body)
}
