import { homedir } from 'node:os'
import { isAbsolute, join } from 'node:path'
import { env } from 'node:process'

/** Where this person's programs keep what is theirs. Quorvell's own folder in it is named after it. */
export function appDataFolder(platform: NodeJS.Platform = process.platform): string {
  const { APPDATA = '', XDG_CONFIG_HOME = '' } = env
  if (platform === 'win32') return APPDATA || join(homedir(), 'AppData', 'Roaming')
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  return isAbsolute(XDG_CONFIG_HOME) ? XDG_CONFIG_HOME : join(homedir(), '.config')
}
