// People sign in where they are. Sent elsewhere, they would lose the game that they were handing over.
import { make } from '../../../ground/browser/elements.ts'
import { field } from '../../../ground/browser/field.ts'
import { post } from '../../../ground/browser/requests.ts'
import { say } from '../../../ground/browser/say.ts'
import { botCheck } from './bot-check.ts'

export function signInCard(onSignedIn: () => void): HTMLElement {
  const login = make('input', { class: 'input', autocomplete: 'username', required: true })
  const password = make('input', {
    class: 'input',
    type: 'password',
    autocomplete: 'current-password',
    required: true,
  })
  const code = make('input', {
    class: 'input',
    inputmode: 'numeric',
    autocomplete: 'one-time-code',
  })
  const codeField = field('6-digit code from the email', code)
  const said = make('p', { class: 'said', role: 'status' })
  const go = make('button', { class: 'button', 'data-look': 'main' }, 'Sign in')
  const check = botCheck('signin', (sentence) => say(said, sentence, 'bad'))
  // The page can't be loaded anew for another code: the game that was handed over would be gone.
  const anew = make(
    'button',
    { type: 'button', class: 'button', 'data-look': 'quiet', click: () => askForCode('') },
    'Sign in again',
  )
  let challenge = ''

  /** With a challenge the card waits for its code; without one, for the password. */
  function askForCode(given: string): void {
    challenge = given
    codeField.hidden = anew.hidden = !given
    check.place.hidden = !!given
    go.textContent = given ? 'Finish signing in' : 'Sign in'
    code.value = ''
    if (given) code.focus()
    else {
      say(said, '')
      check.again()
    }
  }

  async function submit(event: Event): Promise<void> {
    event.preventDefault()
    go.disabled = true
    const answer = challenge
      ? await post('/api/auth/login/code', {
          challenge,
          code: code.value.trim(),
          trustDevice: true,
        })
      : await post('/api/auth/login', {
          login: login.value.trim(),
          password: password.value,
          remember: true,
          ...check.body(),
        })
    go.disabled = false
    if ('error' in answer) {
      say(said, answer.error, 'bad')
      if (!challenge) check.again()
    } else if ('needsCode' in answer) {
      askForCode(answer.challenge)
      say(said, `New device: we emailed a code to ${answer.sentTo}.`)
    } else {
      password.value = ''
      onSignedIn()
    }
  }

  codeField.hidden = anew.hidden = true
  return make(
    'form',
    { class: 'card form', submit },
    make('p', {}, 'Sign in to use your cloud saves.'),
    field('Username or email', login),
    field('Password', password),
    codeField,
    check.place,
    make('div', { class: 'answers' }, go, anew),
    said,
  )
}
