// The app's windows as a test sees and presses them: by a second line into the browser that draws them.
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'

export interface AppWindows {
  launcher: Page
  /** The next window that shows such an address. */
  window(address: RegExp): Promise<Page>
  closeAll(): Promise<void>
  /** Answers when another browser has taken this one's place. */
  gone(press: () => Promise<void>): Promise<void>
  /** Lets go of the browser. */
  leave(): Promise<void>
}

/** Those of the app whose browser has this profile, and was started with `--remote-debugging-port=0`. */
export async function lookInto(profile: string): Promise<AppWindows> {
  const line = await soon(() => readLine(profile))
  const browser = await chromium.connectOverCDP(line)
  const pages = () => browser.contexts().flatMap((context) => context.pages())
  const find = (sign: RegExp) =>
    soon(
      () => pages().find((page) => sign.test(page.url())),
      () => `No window shows ${sign}, but: ${pages().map((page) => page.url())}`,
    )
  return {
    launcher: await find(/^file:.+launcher/),
    window: find,
    async closeAll() {
      for (const page of pages()) await page.close()
    },
    async gone(press) {
      await press()
      await soon(() => readLine(profile) !== line || undefined)
    },
    leave: () => browser.close().catch(() => {}),
  }
}

const lineIn = (profile: string) => join(profile, 'DevToolsActivePort')

/** Before the next browser starts on this profile. */
export const forgetLine = (profile: string) => rmSync(lineIn(profile), { force: true })

/** The browser writes down its port and a path, once it listens. */
function readLine(profile: string): string | undefined {
  if (!existsSync(lineIn(profile))) return undefined
  const [port, path] = readFileSync(lineIn(profile), 'utf8').split('\n')
  return path ? `ws://127.0.0.1:${port}${path}` : undefined
}

export async function soon<Found>(
  look: () => Found | undefined,
  otherwise = () => 'It never came.',
): Promise<Found> {
  for (const end = Date.now() + 20_000; Date.now() < end; ) {
    const found = look()
    if (found !== undefined) return found
    await new Promise((later) => setTimeout(later, 20))
  }
  throw new Error(otherwise())
}
