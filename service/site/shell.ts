import { type Html, html } from '../../ground/pages/html.ts'
import { copyright, WHAT_WE_ARE } from './brand.ts'
import { metaTags, type PageMeta } from './head-tags.ts'
import { pageStyle } from './page-files.ts'

/**
 * A page for something to read. The body stands in its one column as it is, with style blocks and script files of its
 * own if it has any; its styles may use --line, --surface, --ink and --gold.
 */
export function shell(
  title: string,
  body: Html,
  meta: PageMeta = { title, description: WHAT_WE_ARE },
): Html {
  return html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title.includes('Quorvell') ? title : `${title} — Quorvell`}</title>
${metaTags(meta)}
<link rel="icon" href="/icon.svg" type="image/svg+xml">
${pageStyle()}
</head>
<body>
<div class="page read">
<header class="site-head"><a class="wordmark" href="/">Quor<b>vell</b></a></header>
<main class="text-page">
${body}
</main>
<footer class="site-foot">
<a href="/about">About</a> · <a href="/faq">Help &amp; FAQ</a> · <a href="/terms">Terms</a> · <a href="/privacy">Privacy</a> · <a href="/eula">License</a><br>
${copyright()}
</footer>
</div>
</body>
</html>`
}
