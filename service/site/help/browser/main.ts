import { part } from '../../../../ground/browser/elements.ts'
import { say } from '../../../../ground/browser/say.ts'

const WENT_WRONG = 'That didn’t send. Please try again in a moment.'
const OUT_OF_REACH = 'That didn’t send — check your connection and try again.'

/** An address such as /faq#forgot is that answer's own. Those that are open stay so. */
function openNamed(): void {
  let name = ''
  try {
    name = decodeURIComponent(location.hash.slice(1))
  } catch {
    return
  }
  const named = document.getElementById(name)
  if (!(named instanceof HTMLDetailsElement)) return
  named.open = true
  named.scrollIntoView()
}

function listen(form: HTMLFormElement): void {
  const said = part('ask-said', HTMLElement)
  const button = form.querySelector('button')
  form.addEventListener('submit', async (event) => {
    event.preventDefault()
    if (button) button.disabled = true
    say(said, 'Sending…')
    const written = Object.fromEntries(new FormData(form))
    const { id, error = WENT_WRONG } = await send({ ...written, url: location.href })
    if (id) {
      say(said, `Thank you — we have it as ${id}, and will reply by email.`, 'good')
      form.reset()
    } else {
      say(said, error, 'bad')
      if (button) button.disabled = false
    }
  })
}

async function send(message: object): Promise<{ id?: string; error?: string }> {
  try {
    const response = await fetch('/api/support', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(message),
    })
    return (await response.json()) ?? {}
  } catch {
    return { error: OUT_OF_REACH }
  }
}

openNamed()
addEventListener('hashchange', openNamed)
const form = document.getElementById('ask-form')
if (form instanceof HTMLFormElement) listen(form)
