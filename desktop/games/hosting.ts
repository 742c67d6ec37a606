// The game server of the running copy, in a process of its own; or one that somebody else started and that is used
// as it is.
import { type ChildProcess, fork } from 'node:child_process'
import { env } from 'node:process'
import { number, record, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { allFitting, isText } from '../../ground/input/shape.ts'
import { editorKey } from '../../ground/packs/editor-key.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { ServerState } from '../bridge-contract.ts'
import { NAMED_SERVICE } from '../service.ts'
import type { Trouble } from '../trouble.ts'
import { findRunningServer, freePort, serverOf } from './find-server.ts'

export const DEFAULT_PORT = number(env.QUORVELL_PORT) ?? 31_337

/** After this, whoever pressed Host is told that it is still starting. */
const SETTLE_MS: Milliseconds = 20_000
/**
 * A server that is told to end writes everything down first. A slow disk takes its time for that, a busy computer too,
 * and so does another program that holds a file. One that still runs after this is stuck.
 */
const ENDING_MS: Milliseconds = 30_000
const LOOK_AGAIN_MS: Milliseconds = 5000

interface Around {
  /** The server's script. */
  entry: string
  dataFolder: string
  /** By which it knows that a player was given the game's code. */
  relaySecret: string
  /** The membership of whoever hosts; empty for none. */
  tier(): Promise<string>
  onState(state: ServerState): void
  /** Nobody hosts here any more. */
  onStopped(): void
  trouble: () => Pick<Trouble, 'watchServer'>
}

export type Hosting = ReturnType<typeof makeHosting>

export function makeHosting(around: Around) {
  const idle: ServerState = {
    running: false,
    starting: false,
    port: DEFAULT_PORT,
    local: null,
    lan: [],
    lanPrimary: null,
    external: false,
    error: null,
  }
  let state = idle
  let child: ChildProcess | null = null
  let starting: Promise<ServerState> | null = null
  let watch: NodeJS.Timeout | undefined
  /** Somebody pressed Stop before there was a server to tell. */
  let givenUp = false
  /** Those that were told to end. */
  const told = new WeakSet<ChildProcess>()
  /** Whether the server that runs has the games of this app. */
  let hasOurGames = false

  function become(next: ServerState): ServerState {
    state = next
    around.onState(state)
    return state
  }

  function stopped(error: string | null): void {
    become({ ...idle, port: state.port, error })
    around.onStopped()
  }

  async function start(asked: number): Promise<ServerState> {
    if (state.external && (await findRunningServer(state.port))) return state
    clearInterval(watch)
    givenUp = false
    const tier = around.tier()
    become({ ...idle, port: asked, starting: true })
    const ours = await serverOf(around.dataFolder).catch(() => null)
    if (ours !== null) become({ ...state, port: ours })
    let found = await findRunningServer(state.port)
    if (!found) {
      const port = await freePort(asked)
      if (port !== asked) {
        become({ ...state, port })
        found = await findRunningServer(port)
      }
    }
    hasOurGames = !found || ours !== null
    const membership = found ? '' : await tier
    if (givenUp) return become({ ...idle, port: state.port })
    if (!found) return forkServer(state.port, membership)
    follow(number(found.port) ?? state.port)
    return become({ ...listening(found), external: true })
  }

  /** What a server says of where it listens. */
  function listening(said: unknown): ServerState {
    const { port: told, local, lan, lanPrimary } = record(said)
    const port = number(told) ?? state.port
    return {
      ...idle,
      running: true,
      port,
      local: text(local) || `http://localhost:${port}`,
      lan: allFitting(lan, isText),
      lanPrimary: text(lanPrimary) || null,
    }
  }

  /** Nobody tells when a server ends that isn't ours. */
  function follow(port: number): void {
    let missed = 0
    watch = setInterval(async () => {
      const here = watch
      const answered = await findRunningServer(port)
      if (watch !== here) return
      missed = answered ? 0 : missed + 1
      // Once it may just be busy.
      if (missed < 2) return
      clearInterval(watch)
      stopped(null)
    }, LOOK_AGAIN_MS).unref()
  }

  function forkServer(port: number, tier: string): Promise<ServerState> {
    const server = fork(around.entry, [], {
      execArgv: [],
      // Windows would end it with an app that crashes, and the game for everybody.
      detached: true,
      stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
      env: {
        ...env,
        NODE_ENV: env.NODE_ENV ?? 'production',
        PORT: String(port),
        QUORVELL_DATA: around.dataFolder,
        QUORVELL_RELAY_SECRET: around.relaySecret,
        QUORVELL_HOST_TIER: tier,
        QUORVELL_SERVICE: NAMED_SERVICE,
      },
    })
    child = server
    around.trouble().watchServer(server)
    server.stdout?.on('data', (said) => process.stdout.write(`[server] ${said}`))
    server.stderr?.on('data', (said) => process.stderr.write(`[server] ${said}`))

    return new Promise((resolve) => {
      const answer = () => {
        clearTimeout(late)
        resolve(state)
      }
      const late = setTimeout(answer, SETTLE_MS)
      const ended = (error: string | null) => {
        if (child === server) child = null
        stopped(error)
        answer()
      }
      server.on('message', (message) => {
        const { type, message: why } = record(message)
        if (type === 'listening') become({ ...listening(message), tier })
        else if (type === 'error') {
          become({ ...state, running: false, starting: false, error: text(why) })
        } else return
        answer()
      })
      server.on('exit', (code, signal) => {
        const how = code ? `code ${code}` : !told.has(server) && signal
        ended(state.error ?? (how ? `Server stopped unexpectedly (${how}).` : null))
      })
      server.on('error', (fault) => {
        if (server.pid === undefined) ended(`The game server could not start: ${reasonOf(fault)}.`)
      })
    })
  }

  /** Ends the server that this app started, once everything of it is on the disk. */
  async function endServer(): Promise<void> {
    givenUp = true
    const server = child
    if (!server) return
    const gone = new Promise((resolve) => server.once('exit', resolve))
    if (!told.has(server)) {
      told.add(server)
      // It may be ending already.
      server.send('shutdown', () => {})
    }
    const late = setTimeout(() => server.kill('SIGKILL'), ENDING_MS)
    await gone
    clearTimeout(late)
  }

  return {
    state: () => state,
    /** Whether there is a server that this app has to end. */
    isOurs: () => child !== null,
    /** What its editor asks for; null where somebody else's server runs, with game systems of its own. */
    editorKey: () => (hasOurGames ? editorKey(around.dataFolder) : null),
    endServer,

    /** Answers once the server listens, or won't. Whoever asks meanwhile waits for the same one. */
    async startServer(port = DEFAULT_PORT): Promise<ServerState> {
      if (child && !starting) return state
      starting ??= start(port).finally(() => {
        starting = null
      })
      return starting
    },

    stopServer(): ServerState {
      if (child) around.onStopped()
      void endServer()
      return state
    },
  }
}
