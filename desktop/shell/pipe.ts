// The line to the browser that draws the windows: commands go out, answers and events come in, each as a piece of
// JSON with a NUL behind it.
import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js'

type Commands = ProtocolMapping.Commands
type Events = ProtocolMapping.Events

/** The browser itself, or one page of it. */
export interface Session {
  send<Name extends keyof Commands>(
    name: Name,
    ...given: Commands[Name]['paramsType']
  ): Promise<Commands[Name]['returnType']>
  on<Name extends keyof Events>(name: Name, listener: (...told: Events[Name]) => void): void
}

export interface Pipe extends Session {
  session(id: string): Session
}

/** Whom or what a command was meant for went before it could answer. */
export class Gone extends Error {}

/** For what nobody waits for: a page that closed meanwhile needs it no more. */
export async function quietly(sent: Promise<unknown>): Promise<void> {
  try {
    await sent
  } catch (fault) {
    if (!(fault instanceof Gone)) throw fault
  }
}

/** How the browser says the same. */
const GONE =
  /navigated or closed|not found|no target|detached|find context|InterceptionId|no dialog/i

interface Waiting {
  method: string
  session: string | undefined
  resolve(result: unknown): void
  reject(fault: Error): void
}

export function makePipe(commands: Writable, answers: Readable): Pipe {
  const waiting = new Map<number, Waiting>()
  const heard = new Map<string | undefined, EventEmitter>()
  let last = 0
  let open = true

  function endSession(id?: string): void {
    for (const [number, { session, reject }] of waiting) {
      if (id && session !== id) continue
      waiting.delete(number)
      reject(new Gone('The window has closed.'))
    }
    heard.delete(id)
  }

  function session(id?: string): Session {
    const events = heard.get(id) ?? new EventEmitter()
    heard.set(id, events)
    return {
      send: (method, ...[params]) =>
        new Promise((resolve, reject) => {
          if (!open || heard.get(id) !== events) return reject(new Gone('The window has closed.'))
          last += 1
          waiting.set(last, { method, session: id, resolve, reject })
          commands.write(`${JSON.stringify({ id: last, method, params, sessionId: id })}\0`)
        }),
      on: (name, listener) => void events.on(name, listener),
    }
  }

  function take(message: string): void {
    const { id, method, params, sessionId, result, error } = JSON.parse(message)
    if (method) {
      heard.get(sessionId)?.emit(method, params)
      if (method === 'Target.detachedFromTarget') endSession(params.sessionId)
      return
    }
    const asked = waiting.get(id)
    waiting.delete(id)
    if (!error) asked?.resolve(result)
    else if (GONE.test(error.message)) asked?.reject(new Gone(error.message))
    else asked?.reject(new Error(`${asked.method}: ${error.message}`))
  }

  let rest = ''
  answers.setEncoding('utf8')
  answers.on('data', (text: string) => {
    const messages = (rest + text).split('\0')
    rest = messages.pop() ?? ''
    messages.forEach(take)
  })
  answers.on('close', () => {
    open = false
    endSession()
  })
  // However the browser went, its line closes.
  for (const end of [commands, answers]) end.on('error', () => {})

  return { ...session(), session }
}
