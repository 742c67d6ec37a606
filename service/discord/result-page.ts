import { type Html, html } from '../../ground/pages/html.ts'
import { wholePage } from '../page-frame/whole-page.ts'

export interface Result {
  /** Whether it went well. */
  ok: boolean
  title: string
  body: Html | string
}

/** What came of connecting a Discord account. */
export function resultPage(
  { ok, title, body }: Result,
  { site, discord }: { site: string; discord: string },
): Html {
  return wholePage(
    { title: `${title} — Quorvell`, room: 'discord' },
    html`<body>
<main class="alone linking">
<div class="card">
<h1><span class="sign">${ok ? '✅' : '⚠\uFE0F'}</span> ${title}</h1>
<p>${body}</p>
<a class="button" data-look="main" data-size="big" href="${discord}">Open Discord</a>
</div>
<a href="${site}/">Back to Quorvell</a>
</main>
</body>`,
  )
}
