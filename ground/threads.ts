import { Worker } from 'node:worker_threads'

/**
 * Starts a module in a thread of its own, named without its ending: "./seal-thread". The thread never keeps the
 * process alive.
 */
export function startThread(from: string, name: string, workerData: unknown): Worker {
  const fromSource = from.endsWith('.ts')
  const module = new URL(name + (fromSource ? '.ts' : '.js'), from)
  const thread = fromSource
    ? // Sources need a loader, which a thread doesn't inherit.
      new Worker(
        `import('tsx/esm/api').then(({ register }) => { register(); return import('${module}') })`,
        { eval: true, workerData },
      )
    : new Worker(module, { workerData })
  thread.unref()
  return thread
}
