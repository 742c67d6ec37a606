import { CANONICAL } from '../../../ground/hosts/hosts.ts'
import { type Html, html } from '../../../ground/pages/html.ts'
import { wholePage } from '../../page-frame/whole-page.ts'
import { supportLink } from '../support-link.ts'

export interface ErrorPage {
  code: 404 | 500
  title: string
  message: string
  /** It counts down and goes back by itself. */
  bounce: boolean
}

/** Dark for everybody, and the same on every server: its links lead to the public service. */
export function errorPage({ code, title, message, bounce }: ErrorPage): Html {
  const games = `${CANONICAL}/`
  return wholePage(
    { title: `${code} — Quorvell`, room: 'site/errors', dark: true },
    html`<body>
<main class="alone lost">
<a class="wordmark" href="${games}">Quor<b>vell</b></a>
<p class="code">${code}</p>
<h1>${title}</h1>
<p class="muted">${message}</p>
<div class="row inline"><button type="button" class="button" data-look="main" data-size="big" id="back">Go back</button><a href="${games}" id="games">The games</a></div>
<p class="small" id="timer" role="status"></p>
<p class="small inline">If you followed a link from somewhere and it brought you here, ${supportLink('tell us')} and we'll fix it.</p>
</main>
<script src="/not-found.js" data-bounce="${bounce ? 'yes' : 'no'}"></script>
</body>`,
  )
}
