import type { Express } from 'express'
import { CANONICAL } from '../../ground/hosts/hosts.ts'
import { contentPolicy, loosenOpener } from '../../ground/http/security-headers.ts'
import { html } from '../../ground/pages/html.ts'
import { serveScript } from '../page-frame/page-files.ts'
import { wholePage } from '../page-frame/whole-page.ts'

/** Where people see what they keep, and where a game hands over a copy of itself. */
export function mountCloudPage(app: Express): void {
  serveScript(app, '/cloud.js', 'cloud')
  app.get('/cloud', (request, response) => {
    // The game that opened it may be at any address, and both have to know each other.
    loosenOpener(response, 'unsafe-none')
    response
      .set({
        'Cache-Control': 'no-cache',
        // People sign in here too: the window that a game opened is the one that holds the game.
        'Content-Security-Policy': contentPolicy(request, { botCheck: true }),
      })
      .type('html')
      .send(page().html)
  })
}

const page = () =>
  wholePage(
    { title: 'Cloud saves — Quorvell', room: 'cloud', dark: true },
    html`<body>
<div class="page read">
<header class="site-head"><a class="wordmark" href="/">Quor<b>vell</b></a></header>
<div class="page-head">
<h1><i class="sign">☁️</i> Cloud saves</h1>
<p class="lede">Your games, kept safe off your computer, ready to open on another one.</p>
</div>
<main class="stack">
<div id="handed"></div>
<div id="view" class="stack"><p class="muted">Loading…</p></div>
</main>
<footer class="site-foot"><a href="/faq">Help &amp; FAQ</a> · <a id="memberships" href="${CANONICAL}/shop">Memberships</a></footer>
</div>
<script src="/cloud.js"></script>
</body>`,
  )
