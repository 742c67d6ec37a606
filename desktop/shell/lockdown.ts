// What any window of the app may do. The game window shows the page of whoever hosts, and the launcher holds a bridge
// into this computer; a page must not reach through either.
import type { DesktopShell, SafePreferences, WindowOptions } from './shell.ts'

/** Writing to the clipboard, for the Copy buttons. */
export const ALLOWED_PERMISSIONS: ReadonlySet<string> = new Set(['clipboard-sanitized-write'])

export function safePreferences(extra: Pick<SafePreferences, 'bridge'> = {}): SafePreferences {
  return {
    contextIsolation: true,
    nodeIntegration: false,
    sandbox: true,
    webSecurity: true,
    allowRunningInsecureContent: false,
    // It may send what is typed to somebody else, and a character sheet is full of names.
    spellcheck: false,
    ...extra,
  }
}

const CLOUD_WINDOW: WindowOptions = {
  width: 560,
  height: 700,
  hideMenu: true,
  preferences: safePreferences(),
}

/**
 * Holds every page view from now on. `cloudPage` is the one address that a page may open as a window: it is handed a
 * copy of the game by the page that opened it, which no window of the system browser could be.
 */
export function lockDown(shell: DesktopShell, cloudPage: string): void {
  shell.permissions(ALLOWED_PERMISSIONS)
  shell.onPage((page) => {
    page.onOpen((url) => {
      if (url === cloudPage) return CLOUD_WINDOW
      openOutside(shell, url)
      return 'refuse'
    })
    page.onNavigate((from, to) => {
      if (staysAtHome(from, to)) return true
      openOutside(shell, to)
      return false
    })
    page.onEmbed(() => false)
  })
}

/** The single way out of the app: a web page, in the system's own browser. */
export function openOutside(shell: DesktopShell, address: string): boolean {
  if (address.includes('\0') || !URL.canParse(address)) return false
  const url = new URL(address)
  if (url.protocol !== 'https:' && url.protocol !== 'http:') return false
  shell.openUrl(url.href)
  return true
}

function staysAtHome(from: string, to: string): boolean {
  if (!URL.canParse(from) || !URL.canParse(to)) return false
  const [here, there] = [new URL(from), new URL(to)]
  // The launcher may only be loaded anew.
  if (here.protocol === 'file:') return there.href === here.href
  return here.origin !== 'null' && there.origin === here.origin
}
