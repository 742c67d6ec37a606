import { CANONICAL, SUPPORT_EMAIL } from '../../ground/hosts/hosts.ts'
import { type Html, html } from '../../ground/pages/html.ts'

/** Where people write to whoever runs the service: an address, or without one the help page's form. */
export function supportLink(words: string): Html {
  const address = SUPPORT_EMAIL ? `mailto:${SUPPORT_EMAIL}` : `${CANONICAL}/faq#ask`
  return html`<a href="${address}">${words}</a>`
}
