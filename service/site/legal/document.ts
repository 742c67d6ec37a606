// The form that all legal documents share: a heading, the version, a summary in a box, numbered sections, the date.
import { CANONICAL, PLAY_ADDRESS } from '../../../ground/hosts/hosts.ts'
import { type Html, html } from '../../../ground/pages/html.ts'
import { TERMS_VERSION } from '../../accounts/terms-version.ts'
import { shell } from '../shell.ts'

export interface LegalDocument {
  address: '/eula' | '/privacy' | '/terms'
  heading: string
  /** For search engines and link previews. */
  description: string
  /** What it is about, after the version. */
  covers: Html
  summary: Html
  /** Numbered as they stand. */
  sections: readonly (readonly [title: string, text: Html])[]
  /** Before the date, in the last line. */
  questions?: Html
}

/** For `covers`, in a document about the service itself. */
export const THE_SERVICE: Html = html`Quorvell, at <a href="${CANONICAL}/">${CANONICAL ? PLAY_ADDRESS : 'this address'}</a>`

export function documentPage(document: LegalDocument): Html {
  const { address, heading, description, covers, summary, sections, questions } = document
  const body = html`<h1>${heading}</h1>
<p class="version">Version ${TERMS_VERSION} · ${covers}</p>
<div class="callout"><p><b>Plain-English summary.</b> ${summary}</p></div>
${sections.map(([title, text], at) => html`<h2>${at + 1}. ${title}</h2>\n${text}\n`)}
<p class="updated">${questions && html`Questions: ${questions} · `}Last updated ${TERMS_VERSION}.</p>`
  return shell(heading, body, { title: heading, description, url: CANONICAL + address })
}
