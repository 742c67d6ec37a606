// Staff sign in where they are. This page has no bot check: where the service asks for one, it names the page that has.
import { part } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'

const form = part('sign-in', HTMLFormElement)
const login = part('login', HTMLInputElement)
const password = part('password', HTMLInputElement)
const remember = part('remember', HTMLInputElement)
const code = part('code', HTMLInputElement)
const trustDevice = part('trust', HTMLInputElement)
const go = part('go', HTMLButtonElement)
const refused = part('refused', HTMLElement)
const elsewhere = part('elsewhere', HTMLElement)

/** Of a sign-in on a new device, which waits for its code. */
let challenge = ''

export function showSignIn(onSignedIn: () => void): void {
  form.hidden = false
  form.onsubmit = (event) => {
    event.preventDefault()
    signIn(onSignedIn)
  }
  login.focus()
}

async function signIn(onSignedIn: () => void): Promise<void> {
  refused.textContent = ''
  elsewhere.hidden = true
  go.disabled = true
  const answer = challenge
    ? await post('/api/auth/login/code', {
        challenge,
        code: code.value.trim(),
        trustDevice: trustDevice.checked,
      })
    : await post('/api/auth/login', {
        login: login.value.trim(),
        password: password.value,
        remember: remember.checked,
      })
  go.disabled = false
  if ('error' in answer) {
    refused.textContent = answer.error
    elsewhere.hidden = !answer.captcha
    return
  }
  if ('needsCode' in answer) return askForCode(answer)
  challenge = ''
  password.value = ''
  form.hidden = true
  onSignedIn()
}

function askForCode(asked: { challenge: string; sentTo: string }): void {
  challenge = asked.challenge
  part('code-sent', HTMLElement).textContent =
    `New device: we emailed a 6-digit code to ${asked.sentTo}.`
  part('code-step', HTMLElement).hidden = false
  go.textContent = 'Finish signing in'
  code.focus()
}
