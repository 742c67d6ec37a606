import { CANONICAL } from '../../ground/hosts/hosts.ts'
import { type Html, html } from '../../ground/pages/html.ts'
import { copyright } from '../page-frame/brand.ts'
import { wholePage } from '../page-frame/whole-page.ts'

const META = {
  title: 'The Quorvell shop',
  description:
    'Memberships, game systems and content for your Quorvell table. Joining a game is always free.',
  url: `${CANONICAL}/shop`,
}

const LINKS = [
  ['/', 'Back to the games'],
  ['/about', 'About'],
  ['/membership', 'What each membership means'],
  ['/community/', 'Forums'],
  ['/discord', 'Discord'],
  ['/faq', 'Help & FAQ'],
  ['/terms', 'Terms'],
] as const

/** Its script fills it with what this visitor may see. */
export function shopPage(): Html {
  const links = LINKS.map(([path, words], place) => [
    place > 0 && ' · ',
    html`<a href="${CANONICAL}${path}">${words}</a>`,
  ])
  return wholePage(
    { title: 'Shop — Quorvell', meta: META, room: 'shop' },
    html`<body>
<div class="page wide">
<header class="site-head"><a class="wordmark" id="home" href="${CANONICAL}/">Quor<b>vell</b></a><p class="muted inline" id="who">Checking who you are…</p></header>
<main>
<div class="page-head"><h1>Shop</h1><p class="lede">Memberships, game systems and content for your table.</p></div>
<div id="notice"></div>
<div class="beside"><div id="pick"></div><div id="membership"></div></div>
<div id="sections"><p class="muted">Loading…</p><noscript><p class="inline">Your browser runs no scripts, and the shop needs one. <a href="/membership">What each membership costs</a> can be read without.</p></noscript></div>
</main>
<footer class="site-foot">${links}<br>${copyright()}</footer>
</div>
<script src="/shop.js"></script>
</body>`,
  )
}
