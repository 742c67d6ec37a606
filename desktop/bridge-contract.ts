// Everything the launcher may ask of the app and everything the app tells it. The page's script, the bridge and the
// handlers take their types from here; the handlers still read every argument as if a stranger sent it.
import type {
  AccountConfig,
  GameRecord,
  NeedsCode,
  PublicAccount,
  SignedIn,
} from '../protocol/index.ts'

export interface ServerState {
  running: boolean
  starting: boolean
  port: number
  /** The server's own address; empty while none runs. */
  local: string | null
  /** For players on the same network, the likely one first. */
  lan: string[]
  lanPrimary: string | null
  /** A server that this app did not start, and never stops. */
  external: boolean
  /** No window here shows a table of this server, so Host has one to open although it runs. */
  tableClosed?: boolean
  /** The membership that its games go by: its host's when it began. Empty for a guest. */
  tier?: string
  error: string | null
}

export interface RelayState {
  status: 'off' | 'connecting' | 'open' | 'reconnecting' | 'failed'
  code: string | null
  detail: string | null
  players: number
}

export interface Refused {
  ok: false
  error: string
}

export function refused(error: string): Refused {
  return { ok: false, error }
}

/** What the public service answered, or why it didn't. */
export type ServiceAnswer<T> =
  ({ ok: true; status?: number } & T) | (Refused & { status?: number; offline?: true })

export interface PackProblem {
  line: number | null
  column: number | null
  message: string
}

export interface PackVerdict {
  file: string
  source: 'yours' | 'built-in'
  ok: boolean
  readable?: boolean
  id?: string | null
  name: string
  version?: string
  warnings?: number
  problems: PackProblem[]
  /** Problems beyond the ones shown. */
  more?: number
}

export interface PackList {
  folder: string
  yours: PackVerdict[]
  builtIn: PackVerdict[]
}

export interface UpdateOffer {
  /** Whether the service answered at all. */
  checked: boolean
  available: boolean
  /** The version that runs now. */
  current: string
  latest?: string
  kind?: 'payload' | 'installer'
  /** This version once ended the app as it started, so it is installed only by somebody's own click. */
  failedBefore?: true
  /** There is a payload, but only an installer can bring the newer shell that it runs on. */
  needsShell?: string | null
  name?: string
  url?: string
  bytes?: number
  sha256?: string
}

export interface CheckedUpdate extends UpdateOffer {
  shell: string
  from: 'shipped' | 'downloaded'
  why: string | null
}

export type UpdateResult =
  | Refused
  | { ok: true; applied: true; version: string }
  | { ok: true; shown: true; file: string }
  | { ok: true; quitting: true }

export type RemovalPlan =
  { kind: 'run'; path: string; exists: boolean; folder: string } | { kind: 'tell'; says: string[] }

export interface UninstallSurvey {
  root: string
  exists: boolean
  entries: string[]
  games: number
  systems: number
  hasAccountKey: boolean
  bytes: number
  app: RemovalPlan
}

export interface UninstallResult {
  ok: true
  removed: number
  kept: string[]
  failed: { entry: string; why: string }[]
  handedOff: boolean
  swept?: boolean
  error?: string
  says?: string[]
}

export interface WindowChoice {
  id: string
  label: string
  width?: number
  height?: number
}

/** A program that the app stands on, by its own name. */
export interface Component {
  name: string
  version: string
}

export interface AppInfo {
  /** Of the copy that runs now. */
  version: string
  installerVersion: string | null
  platform: string
  /** What draws the windows. */
  shell: Component
  /** What runs the app's scripts. */
  runtime: Component
}

export type OpenedTable =
  { ok: true } | (Refused & { versionMismatch?: true; ours?: string; theirs?: string })

/** Channel by channel: what the page sends and what it is answered. */
export interface BridgeCalls {
  'server:start': (options: { port?: number; gameId?: string }) => ServerState
  'server:stop': () => ServerState
  'server:state': () => ServerState
  'relay:start': () => RelayState
  'relay:stop': () => RelayState
  'relay:state': () => RelayState
  'uninstall:survey': () => UninstallSurvey
  'uninstall:run': (options: { keepGames: boolean }) => UninstallResult
  'systems:list': () => PackList
  'systems:create': (
    name: string,
    pool: boolean,
  ) => Refused | { ok: true; file: string; id: string; name: string; note?: string }
  'systems:open': (file: string) => { ok: true } | Refused
  'systems:edit': (id: string) => { ok: true } | Refused
  'systems:folder': () => { ok: true }
  'account:me': () => ServiceAnswer<SignedIn | { account: null }>
  'account:config': () => ServiceAnswer<AccountConfig>
  'account:signIn': (login: string, password: string) => ServiceAnswer<SignedIn | NeedsCode>
  'account:signInWithBrowser': (
    page: 'sign-up' | 'sign-in',
  ) => ServiceAnswer<{ account: PublicAccount | null }> | (Refused & { cancelled?: true })
  'account:cancelBrowserSignIn': () => { ok: true }
  'account:signOut': () => { ok: true }
  'account:finishCode': (challenge: string, code: string, trust: boolean) => ServiceAnswer<SignedIn>
  'account:sendLink': (email: string) => ServiceAnswer<{ message: string }>
  'account:resend': () => ServiceAnswer<{ already?: true }>
  'account:service': () => string
  'update:check': () => CheckedUpdate
  'update:install': (offer: UpdateOffer) => UpdateResult
  'update:restart': () => void
  'games:saved': () => { ok: boolean; error?: string; games: GameRecord[] }
  'games:public': () => { ok: true; games: GameRecord[] } | Refused
  'game:open': (url: string) => OpenedTable
  'shell:openExternal': (url: string) => void
  'window:choices': () => {
    choices: WindowChoice[]
    chosen: string
    screen: { width: number; height: number }
  }
  'window:choose': (id: string) => { ok: boolean; chosen: string }
  'app:info': () => AppInfo
}

export interface BridgePushes {
  'server-state': ServerState
  'relay:state': RelayState
  'systems:changed': undefined
  /** From 0 to 100. */
  'update-progress': number
}

type Call<Channel extends keyof BridgeCalls> = (
  ...sent: Parameters<BridgeCalls[Channel]>
) => Promise<ReturnType<BridgeCalls[Channel]>>

type Subscribe<Channel extends keyof BridgePushes> = (
  listener: (payload: BridgePushes[Channel]) => void,
) => () => void

/** `window.quorvell` of the launcher page. */
export interface Bridge {
  isDesktop: true
  server: {
    start: Call<'server:start'>
    stop: Call<'server:stop'>
    state: Call<'server:state'>
    onState: Subscribe<'server-state'>
  }
  relay: {
    start: Call<'relay:start'>
    stop: Call<'relay:stop'>
    state: Call<'relay:state'>
    onState: Subscribe<'relay:state'>
  }
  uninstall: { survey: Call<'uninstall:survey'>; run: Call<'uninstall:run'> }
  systems: {
    list: Call<'systems:list'>
    create: Call<'systems:create'>
    open: Call<'systems:open'>
    edit: Call<'systems:edit'>
    showFolder: Call<'systems:folder'>
    onChanged(listener: () => void): void
  }
  account: {
    me: Call<'account:me'>
    config: Call<'account:config'>
    signIn: Call<'account:signIn'>
    signInWithBrowser: Call<'account:signInWithBrowser'>
    cancelBrowserSignIn: Call<'account:cancelBrowserSignIn'>
    signOut: Call<'account:signOut'>
    finishCode: Call<'account:finishCode'>
    sendLink: Call<'account:sendLink'>
    resendConfirmation: Call<'account:resend'>
    service: Call<'account:service'>
  }
  update: {
    check: Call<'update:check'>
    install: Call<'update:install'>
    restart: Call<'update:restart'>
    onProgress: Subscribe<'update-progress'>
  }
  savedGames: Call<'games:saved'>
  publicGames: Call<'games:public'>
  openTable: Call<'game:open'>
  openExternal: Call<'shell:openExternal'>
  windowChoices: Call<'window:choices'>
  chooseWindow: Call<'window:choose'>
  info: Call<'app:info'>
}
