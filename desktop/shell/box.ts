// A question or a message as a small window in the app's look.
import { html, trusted } from '../../ground/pages/html.ts'
import { safePreferences } from './lockdown.ts'
import { Gone, quietly, type Session } from './pipe.ts'
import type { Question, WindowOptions } from './shell.ts'
import type { BrowserWindow } from './window.ts'

const WIDTH = 480

/** The window for a question. Its height follows what it says. */
export const boxFor = ({ title }: Question): WindowOptions => ({
  width: WIDTH,
  height: 200,
  title,
  background: '#14121a',
  preferences: safePreferences(),
})

const STYLE = `
:root { color-scheme: dark; --ground: #14121a; --raised: #201c2a; --hover: #2a2537; --line-strong: #453e55; --text: #eee8dc;
  --muted: #b0a7bb; --gold: #d4a932; --on-gold: #15121c; --warn: #e9a356; }
body { box-sizing: border-box; margin: 0; padding: 24px; background: var(--ground); color: var(--text);
  font: 15px / 1.45 'Segoe UI Variable Text', 'Segoe UI', 'Noto Sans', Ubuntu, Cantarell, system-ui, sans-serif; cursor: default; }
main { display: grid; gap: 8px; overflow-wrap: anywhere; white-space: pre-line; }
h1 { margin: 0; font-size: 17px; font-weight: 650; line-height: 1.35; }
.warning { position: relative; padding-left: 32px; }
.warning::before { position: absolute; left: 0; display: grid; place-items: center; width: 22px; height: 22px; border-radius: 50%;
  background: var(--warn); color: var(--ground); font-weight: 800; content: '!'; }
p { margin: 0; color: var(--muted); }
footer { display: flex; justify-content: flex-end; gap: 8px; margin-top: 24px; }
button { min-height: 34px; padding: 0 12px; border: 1px solid var(--line-strong); border-radius: 5px; background: var(--raised); color: inherit; font: inherit; font-weight: 550; }
button:hover { background: var(--hover); }
.main { border-color: transparent; background: var(--gold); color: var(--on-gold); }
.main:hover { background: #e3bb4b; }
:focus-visible { outline: 2px solid var(--gold); outline-offset: 2px; }`

const page = ({ warning, title, message, detail, buttons, preset }: Question) =>
  html`<!doctype html><title>${title}</title><style>${trusted(STYLE)}</style>
<main class="${warning ? 'warning' : ''}"><h1>${message}</h1><p>${detail}</p></main>
<footer>${buttons.map((name, place) => html`<button class="${place === preset ? 'main' : ''}">${name}</button>`)}</footer>`
    .html

const pressed = ({ preset, cancel }: Question) => `new Promise((press) => {
  const buttons = [...document.querySelectorAll('button')]
  for (const [place, button] of buttons.entries()) button.onclick = () => press(place)
  addEventListener('keydown', ({ key }) => key === 'Escape' && press(${cancel}))
  buttons[${preset}].focus()
})`

/** Asks in this window, in front of the page that the question is about. */
export async function ask(box: BrowserWindow, asked: Question, from?: Session): Promise<number> {
  const { session } = await box.page.there
  try {
    const loaded = new Promise<void>((resolve) => box.page.on('loaded', () => resolve()))
    box.load(`data:text/html;charset=utf-8,${encodeURIComponent(page(asked))}`)
    await loaded
    const height = Number(await box.page.run('document.documentElement.offsetHeight'))
    box.contentSize(WIDTH, height)
    box.center(from)
    box.focus()
    const place = Number(await box.page.run(pressed(asked)))
    quietly(session.send('Page.close'))
    return place
  } catch (fault) {
    if (!(fault instanceof Gone)) throw fault
    return asked.cancel
  }
}
