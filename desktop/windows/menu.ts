// The application's menu, which only macOS shows, and the keys that open a window's developer tools.
import { openOutside } from '../shell/lockdown.ts'
import type { DesktopShell, KeyPress, MenuItem, Page } from '../shell/shell.ts'

const SEPARATOR: MenuItem = { separator: true }

const roles = (...names: string[]): MenuItem[] =>
  names.map((role) => (role === '-' ? SEPARATOR : { role }))

/** Null where a window has no menu bar. The system names the standard items, and gives them their keys. */
export function build(
  platform: NodeJS.Platform,
  name: string,
  openWebsite: () => void,
): MenuItem[] | null {
  if (platform !== 'darwin') return null
  return [
    {
      label: name,
      items: roles('about', '-', 'services', '-', 'hide', 'hideOthers', 'unhide', '-', 'quit'),
    },
    // Without these, the keys for copying and pasting do nothing in a text field.
    { label: 'Edit', items: roles('undo', 'redo', '-', 'cut', 'copy', 'paste', 'selectAll') },
    { label: 'Window', items: roles('minimize', 'zoom', '-', 'close') },
    { label: 'Help', items: [{ label: 'Quorvell on the web', click: openWebsite }] },
  ]
}

export function install(shell: DesktopShell, website: string, platform = process.platform): void {
  shell.menu(build(platform, shell.name, () => openOutside(shell, website)))
}

export function allowDevTools(page: Page, platform = process.platform): void {
  const letter: KeyPress =
    platform === 'darwin'
      ? { key: 'i', meta: true, alt: true }
      : { key: 'i', control: true, shift: true }
  page.onKey([{ key: 'F12' }, letter], () => page.toggleDevTools())
}
