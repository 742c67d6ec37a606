// The browser that tests drive: the one named in CHROMIUM, else the first that the system knows. And a screen without
// a monitor, for windows that would else open on the developer's own.
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { installFromDebian } from './debian.mjs'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

export function findChromium() {
  return (
    [process.env.CHROMIUM, ...NAMES.flatMap(places)].find((place) => place && runs(place)) ?? null
  )
}

export const findXvfb = () => findProgram('Xvfb')

/** The first of these that the system knows. */
export function findProgram(...names) {
  return names.flatMap(places).find(runs) ?? null
}

const places = (name) =>
  (process.env.PATH ?? '').split(delimiter).map((folder) => join(folder, name))

function runs(file) {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** Installs what is missing where this process may. Without Chromium it says what to do. */
export function ensureChromium(stop) {
  const missing = [!findChromium() && 'chromium', !findXvfb() && 'xvfb'].filter(Boolean)
  installFromDebian(missing, 'the browser tests')
  if (findChromium()) return
  stop(
    'The browser tests need Chromium. Install it (on Debian: apt-get install chromium) or name one in CHROMIUM, then try again.',
  )
}
