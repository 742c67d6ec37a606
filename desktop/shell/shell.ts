// What the app asks of the program that draws its windows. The app itself knows no browser and no windowing
// system; an adapter beside this file does, and a small fake one serves the tests.

export type PageEvent = 'loaded' | 'failed' | 'gone' | 'hung' | 'bridge-failed'

export interface Detail {
  /** Why, in words. */
  description?: string
  code?: number | string
  /** What couldn't be loaded: a page's address, or the path of a bridge script. */
  url?: string
}

/** A key with exactly these others held down. */
export interface KeyPress {
  key: string
  control?: boolean
  shift?: boolean
  alt?: boolean
  meta?: boolean
}

/** Every page view, popups included. Of several judges for one thing the last one counts. */
export interface Page {
  url(): string
  /** One of the app's pushes. Only a page with the bridge can hear it. */
  send(channel: string, payload?: unknown): void
  run(script: string): Promise<unknown>
  toggleDevTools(): void
  onOpen(judge: (url: string) => WindowOptions | 'refuse'): void
  /** Links and redirects; not what the app loads itself. */
  onNavigate(judge: (from: string, to: string) => boolean): void
  /** Never asked where a page can't embed another page view. */
  onEmbed(judge: () => boolean): void
  /** What somebody is asked when the page wants to keep them; any answer but `cancel` leaves. */
  confirmLeaving(asked: Question): void
  /** Keeps these keys from the page. Said as soon as there is a page, before it loads anything. */
  onKey(keys: KeyPress[], pressed: () => void): void
  on(event: PageEvent, listener: (detail: Detail) => void): void
}

/** What holds in every window. Nothing reads the six flags: the browser is started so that they hold. */
export interface SafePreferences {
  readonly contextIsolation: true
  readonly nodeIntegration: false
  readonly sandbox: true
  readonly webSecurity: true
  readonly allowRunningInsecureContent: false
  readonly spellcheck: false
  /** The file of the script that gives a page its bridge. Only the launcher has one. */
  readonly bridge?: string
}

export interface WindowOptions {
  width: number
  height: number
  /** Kept to where the windowing system lets an app say so. */
  minWidth?: number
  minHeight?: number
  /** Shown until the page has one of its own. */
  title?: string
  /** Shown until there is a page. */
  background?: string
  hideMenu?: boolean
  preferences: SafePreferences
}

/** Everything asked of a window that is still on its way happens once it is there, in that order. */
export interface Window {
  page: Page
  load(url: string): void
  loadFile(path: string): void
  focus(): void
  /** Back from being minimised; any other window stays as it is. */
  restore(): void
  maximize(): void
  fullScreen(): void
  contentSize(width: number, height: number): void
  center(): void
  isDestroyed(): boolean
  on(event: 'closed', listener: () => void): void
}

export interface MenuItem {
  label?: string
  role?: string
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
  /** The place of the button that Enter presses. */
  preset: number
  /** The place of the button that Escape and closing the question stand for. */
  cancel: number
}

export interface Size {
  width: number
  height: number
}

export interface DesktopShell {
  name: string
  /** Of the installed program; only an installer moves it. */
  version: string
  packaged: boolean
  /** What draws the windows, as "Chromium". */
  program: string
  /** Of that program, empty until `ready`, and of what runs the app's scripts. */
  versions: { shell: string; runtime: string }
  /** Where the user's own things lie. */
  dataFolder: string
  appDataFolder: string
  /** Rejects with a sentence for the user when no window can be drawn. */
  ready(): Promise<void>
  /** False when another copy already runs; that one is told. */
  lock(onSecondLaunch: () => void): Promise<boolean>
  on(event: 'activate' | 'all-closed' | 'will-quit' | 'session-end', listener: () => void): void
  /** Who holds the quit calls `quit` again later. */
  beforeQuit(listener: (hold: () => void) => void): void
  /** Closes every window, and ends the app unless somebody wants to stay in one. */
  quit(): void
  /** Ends the app at once; nobody is asked. */
  exit(code: number): void
  /** The app starts again as soon as it has ended. */
  relaunch(): void
  /**
   * What the pages have stored goes too, once the app has ended; until then it is in use. Answers the name of its folder
   * among the user's own things.
   */
  forgetPages(): string
  open(options: WindowOptions): Window
  windows(): Window[]
  /** Told of every page view before it shows anything. */
  onPage(listener: (page: Page) => void): void
  /** The only permissions that any page has. Nobody is asked for another. */
  permissions(granted: Iterable<string>): void
  answer(channel: string, handler: (from: Page, ...sent: unknown[]) => unknown): void
  /** The place of the pressed button. */
  question(asked: Question): Promise<number>
  errorBox(title: string, text: string): void
  menu(items: MenuItem[] | null): void
  /** Of the first screen, less what the system keeps for itself; null without a screen. */
  workArea(): Promise<Size | null>
  openUrl(url: string): void
  showInFolder(file: string): void
  /** Empty, or why not. */
  openPath(file: string): Promise<string>
}
