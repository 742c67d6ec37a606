// The widget that proves that a person signs in, where the service asks for it. It never stands in the way: when it
// can't load, the service's own answer says whether it was needed.
import { make } from '../../../ground/browser/elements.ts'
import { read } from '../../../ground/browser/requests.ts'

interface Turnstile {
  render(
    place: HTMLElement,
    options: {
      sitekey: string
      action: string
      theme: 'dark'
      callback(token: string): void
      'expired-callback'(): void
      'error-callback'(): false
    },
  ): string
  reset(id: string): void
}

declare global {
  interface Window {
    turnstile?: Turnstile
    __quorvellTurnstileReady?: () => void
  }
}

const SCRIPT =
  'https://challenges.cloudflare.com/turnstile/v0/api.js?render=explicit&onload=__quorvellTurnstileReady'
const BLOCKED = 'The check could not load. An ad blocker or a strict privacy setting can stop it.'

export function botCheck(action: 'signin', tell: (sentence: string) => void) {
  const place = make('div', {})
  let token = ''
  let widget: string | undefined

  async function draw(): Promise<void> {
    const config = await read('/api/auth/config')
    const sitekey = 'error' in config ? null : config.captchaSiteKey
    if (!sitekey) return
    window.__quorvellTurnstileReady = () => {
      widget = window.turnstile?.render(place, {
        sitekey,
        action,
        theme: 'dark',
        callback(granted) {
          token = granted
        },
        'expired-callback'() {
          token = ''
        },
        'error-callback'() {
          token = ''
          tell(BLOCKED)
          return false
        },
      })
    }
    document.head.append(make('script', { src: SCRIPT, async: true, error: () => tell(BLOCKED) }))
  }
  void draw()

  return {
    place,
    body: () => (token ? { captcha: token } : {}),
    /** A token is good for one answer. */
    again() {
      token = ''
      if (widget !== undefined) window.turnstile?.reset(widget)
    },
  }
}
