import { type Html, html } from '../../ground/pages/html.ts'
import { pageStyle } from '../site/page-files.ts'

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
  return html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="robots" content="noindex">
<title>${title} — Quorvell</title>
<link rel="icon" href="/icon.svg" type="image/svg+xml">
${pageStyle('discord')}
</head>
<body>
<main class="linking">
<div class="card">
<h1><span class="sign">${ok ? '✅' : '⚠\uFE0F'}</span> ${title}</h1>
<p>${body}</p>
<a class="button" data-look="main" data-size="big" href="${discord}">Open Discord</a>
</div>
<a href="${site}/">Back to Quorvell</a>
</main>
</body>
</html>`
}
