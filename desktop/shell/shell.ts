// What the app asks of the program that draws its windows. The app itself knows no browser and no windowing
// system; an adapter beside this file does, and a small fake one serves the tests.

export type PageEvent = 'loaded' | 'failed' | 'gone' | 'hung' | 'bridge-failed'

export interface Detail {
  /** Why, in the browser's own words. */
  description?: string
  code?: number | string
  url?: string
}

export interface KeyPress {
  key: string
  control: boolean
  shift: boolean
  alt: boolean
  meta: boolean
}

/** Every page view, popups included. */
export interface Page {
  url(): string
  /** One of the app's pushes. Only a page with the bridge can hear it. */
  send(channel: string, payload?: unknown): void
  run(script: string): Promise<unknown>
  toggleDevTools(): void
  onOpen(judge: (url: string) => WindowOptions | 'refuse'): void
  /** Links and redirects; not what the app loads itself. */
  onNavigate(judge: (from: string, to: string) => boolean): void
  onEmbed(judge: () => boolean): void
  /** The page wants to keep somebody from leaving; true lets them. */
  onBlockedUnload(judge: () => Promise<boolean>): void
  /** True keeps the key from the page. */
  onKey(judge: (key: KeyPress) => boolean): void
  on(event: PageEvent, listener: (detail: Detail) => void): void
}

/** What every window is locked down to; see lockdown. */
export interface SafePreferences {
  readonly contextIsolation: true
  readonly nodeIntegration: false
  readonly sandbox: true
  readonly webSecurity: true
  readonly [more: string]: boolean
}

export interface WindowOptions {
  width: number
  height: number
  minWidth?: number
  minHeight?: number
  title?: string
  background?: string
  icon?: string
  hidden?: boolean
  hideMenu?: boolean
  preferences: SafePreferences
  /** The script that gives a page its bridge. Only the launcher has one. */
  bridge?: string
}

export interface Window {
  page: Page
  load(url: string): void
  loadFile(path: string): void
  show(): void
  focus(): void
  restore(): void
  maximize(): void
  fullScreen(): void
  contentSize(width: number, height: number): void
  center(): void
  isMinimized(): boolean
  isDestroyed(): boolean
  on(event: 'ready' | 'closed', listener: () => void): void
}

export interface MenuItem {
  label?: string
  role?: string
  accelerator?: string
  separator?: true
  items?: MenuItem[]
  click?: () => void
}

export interface Question {
  warning?: boolean
  title: string
  message: string
  detail?: string
  buttons: string[]
  preset: number
  cancel: number
}

export interface DesktopShell {
  name: string
  /** Of the installed program; only an installer moves it. */
  version: string
  packaged: boolean
  versions: { shell: string; runtime: string }
  /** Where the user's own things lie. */
  dataFolder: string
  appDataFolder: string
  ready(): Promise<void>
  /** False when another copy already runs; that one is told. */
  lock(onSecondLaunch: () => void): boolean
  on(event: 'activate' | 'all-closed' | 'will-quit' | 'session-end', listener: () => void): void
  beforeQuit(listener: (hold: () => void) => void): void
  quit(): void
  exit(code: number): void
  /** Starts again once `quit` has returned. */
  relaunch(): void
  open(options: WindowOptions): Window
  windows(): Window[]
  onPage(listener: (page: Page) => void): void
  permissions(allowed: (name: string) => boolean): void
  answer(channel: string, handler: (from: Page, ...sent: unknown[]) => unknown): void
  /** The place of the pressed button. */
  question(asked: Question): Promise<number>
  errorBox(title: string, text: string): void
  menu(items: MenuItem[] | null): void
  workArea(): { width: number; height: number } | null
  openUrl(url: string): void
  showInFolder(file: string): void
  /** Empty, or why not. */
  openPath(file: string): Promise<string>
}
