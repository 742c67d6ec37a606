// A screen that nobody looks at, for tests that open real windows.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { findXvfb } from '../tools/chromium.mjs'

export interface Screen {
  /** As DISPLAY names it. */
  name: string
  close(): void
}

export async function startScreen(): Promise<Screen> {
  const program = findXvfb()
  if (!program) throw new Error('There is no Xvfb on this machine.')
  const server = spawn(program, ['-displayfd', '1', '-screen', '0', '1920x1080x24'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  const [number] = await once(server.stdout, 'data')
  return { name: `:${String(number).trim()}`, close: () => void server.kill() }
}
