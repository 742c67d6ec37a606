import { type Html, html } from '../../ground/pages/html.ts'
import { copyright, WHAT_WE_ARE } from '../page-frame/brand.ts'
import type { PageMeta } from '../page-frame/head-tags.ts'
import { wholePage } from '../page-frame/whole-page.ts'

/**
 * A page for something to read. The body stands in its one column as it is, with style blocks and script files of its
 * own if it has any; its styles may use --line, --surface, --ink and --gold.
 */
export function shell(
  title: string,
  body: Html,
  meta: PageMeta = { title, description: WHAT_WE_ARE },
): Html {
  return wholePage(
    { title: title.includes('Quorvell') ? title : `${title} — Quorvell`, meta },
    html`<body>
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
</body>`,
  )
}
