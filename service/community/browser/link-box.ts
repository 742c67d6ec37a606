import { button } from '../../../ground/browser/button.ts'
import { make } from '../../../ground/browser/elements.ts'
import { said, say } from '../../../ground/browser/say.ts'
import { insert } from './insert.ts'
import { linkAddress } from './link-address.ts'

/** Over a text box, once at a time. */
export function openLinkBox(area: HTMLTextAreaElement): void {
  const before = area.previousElementSibling
  if (before?.matches('.link-box')) {
    before.querySelector('input')?.focus()
    return
  }
  // By the time somebody has typed an address, the text box has lost its selection.
  const { selectionStart: start, selectionEnd: end, value } = area
  const words = value.slice(start, end) || 'link text'
  const line = said()
  const address = make('input', {
    class: 'input',
    inputmode: 'url',
    placeholder: 'example.org or https://example.org',
    'aria-label': 'Link address',
  })

  function close(): void {
    box.remove()
    area.focus()
  }

  function put() {
    const link = linkAddress(address.value)
    if ('error' in link) return say(line, link.error, 'bad')
    close()
    insert(area, `[${words}](${link.address})`, start, end)
  }

  function key(event: Event): void {
    if (!(event instanceof KeyboardEvent)) return
    if (event.key === 'Escape') close()
    // It stands inside the form that the text belongs to, which must not be sent yet.
    else if (event.key === 'Enter' && event.target === address) put()
    else return
    event.preventDefault()
  }

  const box = make(
    'div',
    { class: 'link-box', role: 'group', 'aria-label': 'Link', keydown: key },
    address,
    button('plain', 'Insert link', put),
    button('quiet', 'Cancel', close),
    line,
  )
  area.before(box)
  address.focus()
}
