import { Worker } from 'node:worker_threads'
import type { Milliseconds } from '../protocol/index.ts'

/**
 * Starts a module in a thread of its own, named without its ending: "./seal-thread". The thread never keeps the
 * process alive. Bytes that are `given` away with the data cost no copy, and are gone from here.
 */
export function startThread(
  from: string,
  name: string,
  workerData: unknown,
  given: Uint8Array[] = [],
): Worker {
  const fromSource = from.endsWith('.ts')
  const module = new URL(name + (fromSource ? '.ts' : '.js'), from)
  // Small ones share their memory with others, and are copied.
  const transferList = given.flatMap(({ buffer, length }) =>
    buffer instanceof ArrayBuffer && buffer.byteLength === length ? buffer : [],
  )
  const options = { workerData, transferList }
  const thread = fromSource
    ? // Sources need a loader, which a thread doesn't inherit.
      new Worker(
        `import('tsx/esm/api').then(({ register }) => { register(); return import('${module}') })`,
        { ...options, eval: true },
      )
    : new Worker(module, options)
  thread.unref()
  return thread
}

const PATIENCE: Milliseconds = 60_000

let busy: Promise<unknown> = Promise.resolve()

/**
 * Hands a large piece of work to a module in a thread of its own, which ends with its one answer. Such work takes
 * a core and much memory, so there is never more than one at a time.
 */
export function askThread<Answer>(
  from: string,
  name: string,
  order: unknown,
  given?: Uint8Array[],
): Promise<Answer> {
  const answer = busy.then(
    () =>
      new Promise<Answer>((resolve, reject) => {
        const thread = startThread(from, name, order, given)
        // Else a drive that hangs would hold up whoever comes next.
        const giveUp = setTimeout(() => {
          void thread.terminate()
          reject(new Error('it took too long'))
        }, PATIENCE).unref()
        thread.once('message', resolve).once('error', reject)
        thread.once('exit', () => {
          clearTimeout(giveUp)
          reject(new Error('the thread ended without an answer'))
        })
      }),
  )
  busy = answer.catch(() => {})
  return answer
}
