// The bot check's own script, fetched when a form first needs it and shared by all forms of the page.

interface WidgetOptions {
  sitekey: string
  action: string
  theme: 'light' | 'dark'
  callback(token: string): void
  'expired-callback'(): void
  /** Whether the fault is dealt with. */
  'error-callback'(code?: unknown): boolean
}

export interface Turnstile {
  render(place: HTMLElement, options: WidgetOptions): string
  reset(id: string): void
  remove(id: string): void
}

const READY = '__quorvellTurnstileReady'
const SCRIPT = `https://challenges.cloudflare.com/turnstile/v0/api.js?render=explicit&onload=${READY}`
const PATIENCE_MS = 10_000

let pending: Promise<Turnstile> | null = null

export function turnstileOnPage(): Turnstile | null {
  const held: unknown = Reflect.get(window, 'turnstile')
  return isTurnstile(held) ? held : null
}

const isTurnstile = (held: unknown): held is Turnstile =>
  typeof held === 'object' && held !== null && 'render' in held

export function loadTurnstile(): Promise<Turnstile> {
  const here = turnstileOnPage()
  if (here) return Promise.resolve(here)
  pending ??= new Promise((resolve, reject) => {
    const giveUp = (why: string) => {
      clearTimeout(timer)
      // The next form may have more luck.
      pending = null
      reject(new Error(why))
    }
    const timer = setTimeout(() => giveUp('Turnstile did not become ready'), PATIENCE_MS)
    Reflect.set(window, READY, () => {
      clearTimeout(timer)
      const ready = turnstileOnPage()
      if (ready) resolve(ready)
      else reject(new Error('Turnstile said it was ready but is not there'))
    })
    const script = document.createElement('script')
    Object.assign(script, { src: SCRIPT, async: true, defer: true })
    script.addEventListener('error', () => giveUp('Turnstile could not be loaded'))
    document.head.append(script)
  })
  return pending
}
