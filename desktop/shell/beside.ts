// Scripts in a world beside the page's own. They hear the page's events first, and the page can neither see nor stop
// them.
import type { Session } from './pipe.ts'
import type { KeyPress } from './shell.ts'

const WORLD = 'quorvell'
const PRESSED = 'pressed'

/** A link that starts another program is blocked anyway, but with an error where the game was. */
const NO_STRANGE_LINKS = `navigation.addEventListener('navigate', (event) => {
  if (!/^(https?|file|blob|about|data):/.test(event.destination.url)) event.preventDefault()
})`

export async function standBeside(session: Session, pressed: (keys: number) => void) {
  session.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name === PRESSED) pressed(Number(payload))
  })
  const binding = { name: PRESSED, executionContextName: WORLD }
  await Promise.all([session.send('Runtime.addBinding', binding), add(session, NO_STRANGE_LINKS)])
}

/** Keeps these keys from the page, and says by their number that one was pressed. */
export function keepKeys(session: Session, keys: KeyPress[], number: number) {
  const wanted = keys.map(({ key, control, shift, alt, meta }) =>
    [key.toLowerCase(), control, shift, alt, meta].map((part) => part ?? false),
  )
  return add(
    session,
    `addEventListener('keydown', (event) => {
  const { isTrusted, key, ctrlKey, shiftKey, altKey, metaKey } = event
  const press = [key.toLowerCase(), ctrlKey, shiftKey, altKey, metaKey]
  if (!isTrusted || !${JSON.stringify(wanted)}.some((each) => each.every((part, n) => part === press[n]))) return
  event.preventDefault()
  event.stopImmediatePropagation()
  ${PRESSED}('${number}')
}, true)`,
  )
}

function add(session: Session, source: string) {
  const script = { source, worldName: WORLD, runImmediately: true }
  return session.send('Page.addScriptToEvaluateOnNewDocument', script)
}
