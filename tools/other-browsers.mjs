// The browsers that friends bring, besides the one of all other tests: Safari's engine, Firefox, and a Chromium as old
// as the page still takes.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'
import { findProgram } from './chromium.mjs'
import { installFromDebian } from './debian.mjs'

const FOLDER = join('.cache', 'chromium-116')
const OLD_CHROMIUM = join(FOLDER, 'chromium')
/** For Linux on Intel computers, packed in 2023. */
const PACKAGE = '@sparticuz/chromium@116.0.0'
const SHA512 =
  'PynBS6fIE9DnQofQFSGMn63sbHxrcQOmQDGfv1p4sXCEw8IjTBqTj1j72/RomhjtnbaTJn3ktuaPCQc6j51sUQ=='

export const findWebKit = () => findProgram('WebKitWebDriver')
export const findFirefox = () => findProgram('firefox-esr', 'firefox')
export const findOldChromium = () => (existsSync(OLD_CHROMIUM) ? OLD_CHROMIUM : null)

/** Fetches what is missing where this process may, and says what a run leaves out without it. */
export function ensureOtherBrowsers() {
  const packages = [!findWebKit() && 'webkit2gtk-driver', !findFirefox() && 'firefox-esr']
  installFromDebian(packages.filter(Boolean), 'the test of other browsers')
  const canRunOld = process.platform === 'linux' && process.arch === 'x64'
  if (canRunOld && !findOldChromium()) fetchOldChromium()
  const missing = [
    !findWebKit() && 'Safari’s engine (on Debian: apt-get install webkit2gtk-driver)',
    !findFirefox() && 'Firefox (on Debian: apt-get install firefox-esr)',
    !findOldChromium() && 'an old Chromium (from the npm registry, for Linux on Intel computers)',
  ].filter(Boolean)
  if (missing.length > 0) console.log(`\n  The page isn’t tried here in ${missing.join(', in ')}.`)
}

function fetchOldChromium() {
  console.log('\n▸ Fetching Chromium 116 for the test of other browsers')
  rmSync(FOLDER, { recursive: true, force: true })
  mkdirSync(FOLDER, { recursive: true })
  const options = { cwd: FOLDER, encoding: 'utf8', stdio: ['ignore', 'pipe', 'inherit'] }
  const packed = spawnSync('npm', ['pack', '--silent', PACKAGE], options)
  if (packed.status !== 0) return
  const archive = join(FOLDER, packed.stdout.trim())
  if (createHash('sha512').update(readFileSync(archive)).digest('base64') !== SHA512) {
    rmSync(archive)
    console.error('  What came isn’t what it should be, and was thrown away.')
    return
  }
  const inside = 'package/bin/chromium.br'
  spawnSync('tar', ['-xzf', packed.stdout.trim(), inside], options)
  // Under its name only once it is whole.
  const browser = brotliDecompressSync(readFileSync(join(FOLDER, inside)))
  writeFileSync(`${OLD_CHROMIUM}.new`, browser, { mode: 0o755 })
  renameSync(`${OLD_CHROMIUM}.new`, OLD_CHROMIUM)
  rmSync(archive)
  rmSync(join(FOLDER, 'package'), { recursive: true })
}
