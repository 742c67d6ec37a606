// The bot check's provider, as a browser knows it: its widget finds at once that a person is there.
import type { BrowserContext } from 'playwright-core'

/** What `node` runs for a server that asks the provider's other half here. */
export const ASKING_STAND_IN = [
  '--import',
  './tools/stand-ins/bot-check-answers.mjs',
  'build/server/start.js',
]

const SCRIPT = `{
  const widgets = []
  const solve = ({ container, options }) => setTimeout(() => {
    container.textContent = 'Somebody is there.'
    options.callback(['person', options.action, Math.random()].join(':'))
  })
  window.turnstile = {
    render(container, options) {
      widgets.push({ container, options })
      solve(widgets.at(-1))
      return String(widgets.length - 1)
    },
    reset: (id) => solve(widgets[id]),
    remove: (id) => widgets[id].container.replaceChildren(),
  }
  window[new URL(document.currentScript.src).searchParams.get('onload')]?.()
}`

/** For every page that is opened from now on. */
export async function answerBotCheck(browser: BrowserContext): Promise<void> {
  await browser.route('https://challenges.cloudflare.com/**', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: SCRIPT }),
  )
}
