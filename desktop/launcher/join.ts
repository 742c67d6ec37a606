import { part } from '../../ground/browser/elements.ts'
import { answered, app, reason } from './app.ts'
import { joinAddress } from './join-address.ts'
import { serviceUrl } from './service.ts'
import { showError } from './show-error.ts'

const form = part('join', HTMLFormElement)
const field = part('join-code', HTMLInputElement)
const button = part('join-button', HTMLButtonElement)
const error = part('join-error', HTMLElement)

const NO_CODE = 'That doesn’t look like a code. A code is six letters and numbers, like K7Q2MX.'

export function startJoining(): void {
  form.addEventListener('submit', (event) => {
    event.preventDefault()
    join(field.value.trim())
  })
}

function join(typed: string): void {
  const address = joinAddress(typed, (code) => serviceUrl(`/g/${code}`))
  if (address) openTable(address)
  else showError(error, typed ? NO_CODE : 'Type the code the GM gave you.')
}

/** Somebody else's game, in the game window. A host who is gone is waited for some seconds. */
export async function openTable(address: string): Promise<void> {
  showError(error)
  button.disabled = true
  button.textContent = 'Joining…'
  const answer = await answered(app.openTable(address))
  button.disabled = false
  button.textContent = 'Join'
  if (!answer?.ok) showError(error, reason(answer, 'That game didn’t open. Try again.'))
}
