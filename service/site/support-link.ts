import { CANONICAL, SUPPORT_EMAIL } from '../../ground/hosts/hosts.ts'
import { type Html, html } from '../../ground/pages/html.ts'

/**
 * Where people write to whoever runs the service: an address, or without one the help page's form. Without words the
 * link says where it leads.
 */
export function supportLink(words?: string, subject?: string): Html {
  const about = subject ? `?subject=${encodeURIComponent(subject)}` : ''
  const address = SUPPORT_EMAIL ? `mailto:${SUPPORT_EMAIL}${about}` : `${CANONICAL}/faq#ask`
  return html`<a href="${address}">${words ?? SUPPORT_EMAIL ?? 'our help desk'}</a>`
}
