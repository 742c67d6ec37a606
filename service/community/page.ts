import { CANONICAL, FORUM_HOSTS } from '../../ground/hosts/hosts.ts'
import { type Html, html } from '../../ground/pages/html.ts'
import { copyright } from '../page-frame/brand.ts'
import { wholePage } from '../page-frame/whole-page.ts'
import { meta, type Where } from './head.ts'

const LINKS = [
  ['/how-it-works', 'How it works'],
  ['/why-quorvell', 'Why Quorvell'],
  ['/rules', 'The rules'],
  ['/', 'Back to the games'],
  ['/about', 'About'],
  ['/faq', 'Help & FAQ'],
  ['/terms', 'Terms'],
  ['/privacy', 'Privacy'],
] as const

/**
 * The same frame at every address; its script draws what the address names. It is built once for all services, so the
 * view tells it where the public service is (`data-play`) and under which names the forum stood alone
 * (`data-forum-hosts`, with commas).
 */
export function forumPage(where?: Where): Html {
  const { title, canonical, description, noindex } = meta(where)
  const links = LINKS.map(([path, words], place) => [
    place > 0 && ' · ',
    html`<a href="${CANONICAL}${path}">${words}</a>`,
  ])
  return wholePage(
    {
      title,
      meta: { title, description, url: canonical },
      robots: noindex ? 'noindex' : null,
      room: 'community',
      dark: true,
    },
    html`<body>
<div class="page">
<header class="site-head"><a class="wordmark" href="${CANONICAL}/">Quor<b>vell</b></a><nav class="site-nav" aria-label="Quorvell"><a href="${CANONICAL}/">Play</a><a href="${CANONICAL}/shop">Shop</a><a id="home-link" href="/" aria-current="true">Forums</a><a href="${CANONICAL}/discord" target="_blank" rel="noopener">Discord</a><a class="button" data-look="quiet" href="${CANONICAL}/faq"><i class="sign">❓</i> Help &amp; FAQ</a></nav></header>
<p class="who" id="who">Checking who you are…</p>
<div id="discord"></div>
<main id="view" data-play="${CANONICAL}" data-forum-hosts="${FORUM_HOSTS.join()}"><p class="muted">Loading…</p></main>
<footer class="site-foot">${links}<br>${copyright()}</footer>
</div>
<script src="/community.js"></script>
</body>`,
  )
}
