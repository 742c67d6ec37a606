// The page over which the payment processor opens its own checkout. Card details are typed into a frame of the
// processor's, which this page can't read: it hands over the id of a transaction and has no field of its own.
import type { Express } from 'express'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import { type Html, html } from '../../ground/pages/html.ts'
import { serveScript } from '../page-frame/page-files.ts'
import { wholePage } from '../page-frame/whole-page.ts'
import type { PaddleSettings } from './paddle/settings.ts'

const SCRIPTS = 'https://cdn.paddle.com'
/** Its checkout talks to several hosts of its own, and a missing one would show as an empty frame. */
const ALL_OF_PADDLE = 'https://*.paddle.com'
const CHECKOUTS = ['https://buy.paddle.com', 'https://sandbox-buy.paddle.com']

const PAGE_HEADERS = {
  'Content-Security-Policy': [
    "default-src 'self'",
    `script-src 'self' ${SCRIPTS}`,
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' data: ${ALL_OF_PADDLE}`,
    "font-src 'self' data:",
    `connect-src 'self' ${ALL_OF_PADDLE}`,
    `frame-src ${ALL_OF_PADDLE}`,
    "object-src 'none'",
    "frame-ancestors 'none'",
    "base-uri 'none'",
    "form-action 'self'",
  ].join('; '),
  // Without it there would be no wallets of phones in the checkout, and nothing would say why.
  'Permissions-Policy': `payment=(self ${CHECKOUTS.map((origin) => `"${origin}"`).join(' ')})`,
  'Cache-Control': 'no-cache',
}

export function mountCheckout(app: Express, settings: PaddleSettings | null): void {
  const routes = jsonRoutes(app, () => null)
  routes.get('/api/paddle/client', { who: 'anyone' }, () => {
    if (!settings?.clientToken) return { ready: false }
    return { ready: true, sandbox: settings.sandbox, token: settings.clientToken }
  })
  serveScript(app, '/checkout.js', 'payments')
  app.get('/checkout', (_request, response) => {
    response.set(PAGE_HEADERS).type('html').send(page().html)
  })
}

const page = (): Html =>
  wholePage(
    { title: 'Checkout — Quorvell', room: 'payments' },
    html`<body>
<main class="alone checkout">
<i class="ring" id="ring"></i>
<div role="status">
<h1 id="heading">Opening the checkout…</h1>
<p class="muted" id="note">Paddle handles the payment. Your card details never reach Quorvell.</p>
</div>
<p id="back" hidden><a class="button" data-look="plain" href="/shop">Back to the shop</a></p>
</main>
<script src="${SCRIPTS}/paddle/v2/paddle.js"></script>
<script src="/checkout.js"></script>
</body>`,
  )
