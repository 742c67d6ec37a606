// Sees to it that the app runs once for each data folder.
import { mkdirSync, statSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'

/**
 * Answers what to close for the next copy to run, or null when another copy runs, which is then told. The line has no
 * file: it ends with the process, so that no crash leaves one behind.
 */
export async function onlyCopy(folder: string, onSecond: () => void): Promise<Server | null> {
  mkdirSync(folder, { recursive: true })
  const { dev, ino } = statSync(folder)
  const line = `\0quorvell-${dev}-${ino}`
  const server = createServer((caller) => {
    caller.on('error', () => {}).end()
    onSecond()
  })
  return new Promise((resolve, reject) => {
    server.once('error', (fault: NodeJS.ErrnoException) => {
      if (fault.code !== 'EADDRINUSE') return reject(fault)
      connect(line)
        .on('connect', () => resolve(null))
        // It has just ended.
        .on('error', () => resolve(onlyCopy(folder, onSecond)))
    })
    server.listen(line, () => resolve(server))
  })
}
