// The browser that tests drive: the one named in CHROMIUM, else the first that the system knows.
import { spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

export function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const places = [
    process.env.CHROMIUM,
    ...NAMES.flatMap((name) => folders.map((folder) => join(folder, name))),
  ]
  return places.find((place) => place && runs(place)) ?? null
}

function runs(file) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Installs Debian's Chromium where this process may; otherwise says what to do. */
export function ensureChromium(stop) {
  if (findChromium()) return
  const apt = (...args) =>
    spawnSync('apt-get', args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status === 0
  if (process.getuid?.() === 0) {
    console.log('\n▸ Installing Chromium for the browser tests')
    if (apt('update', '-qq') && apt('install', '-y', '-qq', 'chromium') && findChromium()) return
  }
  stop(
    'The browser tests need Chromium. Install it (on Debian: apt-get install chromium) or name one in CHROMIUM, then try again.',
  )
}
