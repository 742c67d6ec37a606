import { existsSync } from 'node:fs'
import type { Server } from 'node:http'
import { createServer as createListener } from 'node:net'
import { join } from 'node:path'
import { env } from 'node:process'
import { isRecord, text } from '../../ground/input/read.ts'
import type { Core, RestartScheduler } from '../../play/core.ts'
import type { PackRegistry } from '../../play/packs/registry.ts'
import { openTutorial } from '../../play/tutorial/table.ts'
import { withEditorKey } from '../../protocol/index.ts'
import { type ListeningInfo, listeningInfo } from './addresses.ts'
import { giveUp, portTaken } from './give-up.ts'
import type { HostControl } from './host-control.ts'
import { endAfterTheLast } from './left-alone.ts'
import type { Shutdown } from './shutdown.ts'

interface Listening {
  server: Server
  port: number
  supervised: boolean
  core: Core
  control: HostControl
  packs: PackRegistry
  webDir: string
  /** For whoever reads the address of this machine; null where these lines are kept by others. */
  editorKey: string | null
  restart: RestartScheduler
  shutdown: Shutdown
}

/** Opens the door, and says where it is: to whoever started this process, and to whoever reads its lines. */
export function listen(start: Listening, heard: (info: ListeningInfo) => void): void {
  const { server, port, supervised, core, shutdown, restart } = start

  server.on('error', (fault: NodeJS.ErrnoException) => {
    return fault.code === 'EADDRINUSE' ? portTaken(port) : giveUp(fault.message)
  })

  process.on('message', (message) => {
    if (message === 'shutdown') shutdown()
    else if (isRecord(message) && message.type === 'restart') {
      restart.schedule({ reason: text(message.reason) || 'an update' })
    }
  })
  process.on('disconnect', () => {
    if (!supervised) endAfterTheLast(() => core.io.engine.clientsCount, shutdown)
  })
  // Whoever read these lines may be gone, such as an app that crashed. The game goes on.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
  // On Windows a closing console arrives as hang-up, and Ctrl+Break as break.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP', 'SIGBREAK'] as const) {
    process.on(signal, () => shutdown())
  }

  try {
    server.listen(port, '0.0.0.0', async () => {
      listenBeside(server, port)
      const info = await listeningInfo(port)
      heard(info)
      opened(start, info)
      // Whoever caused what nobody caught has a fault to live with, and everybody else plays on. Until here, a start
      // that fails has to end.
      process.on('uncaughtException', (fault) => console.error('  Something failed:', fault))
    })
  } catch (fault) {
    // A number that is no port is thrown, not reported.
    server.emit('error', fault)
  }
}

/** Browsers look for "localhost" here first, and Windows lets each connection wait where nobody listens. */
function listenBeside(server: Server, port: number): void {
  const beside = createListener({ allowHalfOpen: true, noDelay: true }, (line) => {
    server.emit('connection', line)
  })
  // Some computers have no such address.
  beside.on('error', () => {}).listen(port, '::1')
  beside.unref()
  server.once('close', () => beside.close())
}

function opened(
  { port, supervised, core, control, packs, webDir, editorKey }: Listening,
  info: ListeningInfo,
): void {
  // Only now, so that the file never names a port that nothing listens on.
  if (supervised) control.writeControlFile()
  const wanted = env.QUORVELL_TUTORIAL === '1' || (supervised && env.QUORVELL_TUTORIAL !== '0')
  try {
    if (wanted) openTutorial(core)
  } catch (fault) {
    // Everybody else's table is open all the same.
    console.error('  The tutorial table could not be opened:', fault)
  }
  process.send?.({ type: 'listening', ...info })

  const { packs: loaded, failures } = packs.state()
  const lines = [
    '',
    `  Quorvell server listening on port ${port}`,
    `  Rulesets loaded:  ${loaded.map(({ id }) => id).join(', ') || '(none)'}`,
    failures.length > 0 ? `  Rulesets skipped: ${failures.length} (see the errors above)` : null,
    existsSync(join(webDir, 'index.html'))
      ? null
      : '  WARNING: the player page is not built. Stop the server and run "npm start", which builds it.',
    `  On this machine:  ${editorKey ? withEditorKey(`${info.local}/`, editorKey) : info.local}`,
    ...info.lan.map((url) => `  For your players: ${url}${probablyNot(url, info)}`),
    '',
  ]
  console.log(lines.filter((line) => line !== null).join('\n'))
}

function probablyNot(url: string, { lanPrimary }: ListeningInfo): string {
  return lanPrimary && url !== lanPrimary
    ? '   (VPN / virtual adapter — probably not this one)'
    : ''
}
