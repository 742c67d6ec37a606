// People sign in where they are. Sent elsewhere, they would lose the game that they were handing over.
import { make } from '../../site/browser/kit/elements.ts'
import { post } from '../../site/browser/kit/requests.ts'
import { botCheck } from './bot-check.ts'
import { say } from './say.ts'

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
  codeField.hidden = true
  const said = make('p', { class: 'said', role: 'status' })
  const go = make('button', { class: 'button', 'data-look': 'main' }, 'Sign in')
  const check = botCheck('signin', (sentence) => say(said, sentence, 'bad'))
  let challenge = ''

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
      challenge = answer.challenge
      codeField.hidden = false
      check.place.hidden = true
      code.focus()
      say(said, `New device: we emailed a code to ${answer.sentTo}.`)
      go.textContent = 'Finish signing in'
    } else {
      password.value = ''
      onSignedIn()
    }
  }

  return make(
    'form',
    { class: 'card form', submit },
    make('p', {}, 'Sign in to use your cloud saves.'),
    field('Username or email', login),
    field('Password', password),
    codeField,
    check.place,
    go,
    said,
  )
}

function field(name: string, input: HTMLInputElement): HTMLElement {
  return make('div', { class: 'field' }, make('label', {}, make('span', {}, name), input))
}
