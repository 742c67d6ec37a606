import type { Express } from 'express'
import { CANONICAL, PLAY_ADDRESS, SUPPORT_EMAIL } from '../../../ground/hosts/hosts.ts'
import { type Html, html, jsonForScript } from '../../../ground/pages/html.ts'
import { MAX_TICKET, MIN_TICKET } from '../../../protocol/index.ts'
import { bodyStyle, serveScript } from '../../page-frame/page-files.ts'
import { shell } from '../shell.ts'
import { type Question, type Section, sections } from './questions.ts'

/**
 * On every server. The form stands only where somebody reads what is sent with it: `askHere` is true where the support
 * queue is kept. Everywhere else the page leads to the public service's.
 */
export function mountHelp(app: Express, { askHere = false }: { askHere?: boolean } = {}): void {
  const page = shell('Help & FAQ', body(sections(), askHere)).html
  app.get(['/faq', '/help'], (_request, response) => {
    response.type('html').send(page)
  })
  serveScript(app, '/faq.js', 'site/help')
}

const anchorOf = (title: string) => title.toLowerCase().replace(/[^a-z]+/g, '-')

function body(all: readonly Section[], askHere: boolean): Html {
  const contents = all.map(({ title }, at) => [
    at > 0 && ' · ',
    html`<a href="#${anchorOf(title)}">${title}</a>`,
  ])
  return html`<h1>Help &amp; FAQ</h1>
${faqStructuredData(all)}
<p class="updated">${contents}</p>
${all.map(
  ({ title, items }) => html`<h2 id="${anchorOf(title)}">${title}</h2>
${items.map(disclosure)}`,
)}
<h2 id="ask">Still stuck? Ask us</h2>
${askHere ? FORM : ASK_ELSEWHERE}
${bodyStyle('site/help')}
<script src="/faq.js"></script>`
}

const disclosure = ({ anchor, question, answer }: Question) =>
  html`<details id="${anchor}"><summary>${question}</summary><div class="answer">${answer}</div></details>
`

const FORM = html`<p class="muted">Tell us what happened and where. A person reads it and replies by email.</p>
<form class="form" id="ask-form">
<label class="field"><span>Your email address</span><input class="input" name="email" type="email" required maxlength="${MAX_TICKET.email}" autocomplete="email"></label>
<label class="field"><span>What's it about?</span><input class="input" name="subject" maxlength="${MAX_TICKET.subject}" placeholder="e.g. I can't sign in"></label>
<label class="field"><span>What happened?</span><textarea class="input" name="body" rows="6" required minlength="${MIN_TICKET}" maxlength="${MAX_TICKET.body}"></textarea></label>
<button class="button" data-look="main">Send</button>
<p class="said" id="ask-said" role="status"></p>
</form>`

const ASK_ELSEWHERE = askElsewhere()

function askElsewhere(): Html {
  const page = CANONICAL && html`at <a href="${CANONICAL}/faq#ask">${PLAY_ADDRESS}/faq</a>`
  const mail = SUPPORT_EMAIL && html`email <a href="mailto:${SUPPORT_EMAIL}">${SUPPORT_EMAIL}</a>`
  if (!page && !mail) return html`<p>Ask whoever runs this server.</p>`
  if (!page) return html`<p>You can ${mail}. A person reads every message.</p>`
  return html`<p>Ask us ${page}${mail && html`, or ${mail}`}. A person reads every message.</p>`
}

/** The same questions and answers for search engines, so that the two can't differ. */
function faqStructuredData(all: readonly Section[]): Html {
  const faq = {
    '@context': 'https://schema.org',
    '@type': 'FAQPage',
    mainEntity: all
      .flatMap(({ items }) => items)
      .map(({ question, answer }) => ({
        '@type': 'Question',
        name: question,
        acceptedAnswer: { '@type': 'Answer', text: justWords(answer) },
      })),
  }
  return html`<script type="application/ld+json">${jsonForScript(faq)}</script>`
}

function justWords({ html: markup }: Html): string {
  return markup
    .replace(/<[^>]*>/g, ' ')
    .replaceAll('&amp;', '&')
    .replaceAll('&nbsp;', ' ')
    .replace(/\s+/g, ' ')
    .trim()
}
