// What search engines and those who find a hole in the service look for.
import type { Express } from 'express'
import { CANONICAL, SUPPORT_EMAIL } from '../../ground/hosts/hosts.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import { BOARDS } from '../community/boards.ts'

const YEAR: Milliseconds = 365 * 24 * 60 * 60 * 1000

/** The addresses of games matter most here: a code is an invitation to a private table. */
const ROBOTS = `User-agent: *
Allow: /$
Allow: /download
Allow: /faq
Allow: /terms
Allow: /privacy
Allow: /eula
Allow: /membership
Disallow: /api/
Disallow: /admin
Disallow: /g/
Disallow: /get
Disallow: /download/payload/
Disallow: /*?

Sitemap: ${CANONICAL}/sitemap.xml
`

/** Only what the server writes itself and has something to say. */
const SITEMAP: readonly (readonly [path: string, priority: string, changes: string])[] = [
  ['/', '1.0', 'weekly'],
  ['/download', '0.9', 'weekly'],
  ['/how-it-works', '0.9', 'monthly'],
  ['/why-quorvell', '0.9', 'monthly'],
  ['/rules', '0.8', 'monthly'],
  ['/community', '0.8', 'daily'],
  ...BOARDS.map(({ slug }) => [`/community/${slug}`, '0.6', 'daily'] as const),
  ['/shop', '0.8', 'weekly'],
  ['/about', '0.8', 'monthly'],
  ['/faq', '0.7', 'monthly'],
  ['/membership', '0.7', 'monthly'],
  ['/terms', '0.3', 'yearly'],
  ['/privacy', '0.3', 'yearly'],
  ['/eula', '0.3', 'yearly'],
]

export function mountCrawlers(app: Pick<Express, 'get'>): void {
  app.get('/robots.txt', (_request, response) => {
    response.type('text').send(ROBOTS)
  })
  app.get('/sitemap.xml', (_request, response) => {
    response.type('application/xml').send(sitemap(new Date().toISOString().slice(0, 10)))
  })
  app.get(['/.well-known/security.txt', '/security.txt'], (_request, response) => {
    response.type('text').send(securityText(new Date(Date.now() + YEAR)))
  })
}

function sitemap(today: string): string {
  const pages = SITEMAP.map(
    ([path, priority, changes]) => `  <url>
    <loc>${CANONICAL}${path}</loc>
    <lastmod>${today}</lastmod>
    <changefreq>${changes}</changefreq>
    <priority>${priority}</priority>
  </url>
`,
  )
  return `<?xml version="1.0" encoding="UTF-8"?>
<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9">
${pages.join('')}</urlset>
`
}

function securityText(expires: Date): string {
  const lines = [
    SUPPORT_EMAIL && `Contact: mailto:${SUPPORT_EMAIL}`,
    `Contact: ${CANONICAL}/faq#ask`,
    `Expires: ${expires.toISOString()}`,
    'Preferred-Languages: en',
    `Canonical: ${CANONICAL}/.well-known/security.txt`,
    `Policy: ${CANONICAL}/terms`,
  ]
  return lines.flatMap((line) => (line ? `${line}\n` : [])).join('')
}
