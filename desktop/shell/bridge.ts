// The bridge between one page and the app: what the page's end of it is made of, and who answers at the other.
import { readFileSync } from 'node:fs'
import { Script } from 'node:vm'
import { list, record, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { quietly, type Session } from './pipe.ts'

/** By this name the page's end reaches the app. In its place the app then reaches the page's end. */
const LINE = 'quorvellLine'

const END = `
  const tell = globalThis.${LINE}
  const asked = new Map()
  const heard = new Map()
  let last = 0
  Object.defineProperty(globalThis, '${LINE}', {
    value(text) {
      const { id, fault, value, channel } = JSON.parse(text)
      if (channel) for (const listener of heard.get(channel) ?? []) listener(value)
      else if (fault === undefined) asked.get(id)?.resolve(value)
      else asked.get(id)?.reject(new Error(fault))
      asked.delete(id)
    },
  })
  const shell = {
    call: (channel, ...sent) =>
      new Promise((resolve, reject) => {
        last += 1
        asked.set(last, { resolve, reject })
        tell(JSON.stringify({ id: last, channel, sent }))
      }),
    hear(channel, listener) {
      const listeners = heard.get(channel) ?? new Set()
      heard.set(channel, listeners.add(listener))
      return () => void listeners.delete(listener)
    },
  }`

export interface Ends {
  answer(channel: string, sent: unknown[]): unknown
  failed(why: string): void
}

/** Gives every document that the page loads from now on the bridge of this file. */
export async function serveBridge(session: Session, file: string, { answer, failed }: Ends) {
  session.on('Runtime.bindingCalled', async ({ name, payload, executionContextId: document }) => {
    if (name !== LINE) return
    const { id, channel, sent, broken } = record(JSON.parse(payload))
    if (broken !== undefined) return failed(text(broken))
    try {
      tell(session, { id, value: await answer(text(channel), list(sent)) }, document)
    } catch (fault) {
      tell(session, { id, fault: reasonOf(fault) }, document)
    }
  })
  const source = wrapped(file, failed)
  await session.send('Runtime.addBinding', { name: LINE })
  await session.send('Page.addScriptToEvaluateOnNewDocument', { source })
}

/** `document` is the one that asked: another may be there by now, with questions of its own. */
export function tell(session: Session, message: object, document?: number): void {
  const expression = `globalThis.${LINE}?.(${JSON.stringify(JSON.stringify(message))})`
  const place = document === undefined ? {} : { contextId: document }
  quietly(session.send('Runtime.evaluate', { expression, ...place }))
}

function wrapped(file: string, failed: Ends['failed']): string {
  let source = ''
  try {
    source = readFileSync(file, 'utf8')
    // The browser would say nothing of a script that it can't read.
    new Script(source, { filename: file })
  } catch (fault) {
    source = ''
    failed(reasonOf(fault))
  }
  return `if (self === top) {${END}
  try {
    ;((shell) => {${source}
    })(shell)
  } catch (fault) {
    tell(JSON.stringify({ broken: String(fault) }))
  }
}`
}
