// What search engines and link previews read of a page.
import { CANONICAL } from '../../ground/hosts/hosts.ts'
import { type Html, html, jsonForScript } from '../../ground/pages/html.ts'
import { WHAT_WE_ARE } from './brand.ts'

export interface PageMeta {
  title: string
  /** One or two sentences. */
  description?: string
  /** The one address of the page, whichever server or name it was asked under. */
  url?: string
}

const BANNER = { address: `${CANONICAL}/banner.png`, width: 1200, height: 630 }

/** For the head, after the title. Strangers may have written the words. */
export function metaTags({ title, description, url }: PageMeta): Html {
  return html`${
    description &&
    html`<meta name="description" content="${description}">
`
  }${
    url &&
    html`<link rel="canonical" href="${url}">
<meta property="og:url" content="${url}">
`
  }<meta property="og:type" content="website">
<meta property="og:site_name" content="Quorvell">
<meta property="og:title" content="${title}">
${
  description &&
  html`<meta property="og:description" content="${description}">
`
}<meta property="og:image" content="${BANNER.address}">
<meta property="og:image:width" content="${BANNER.width}">
<meta property="og:image:height" content="${BANNER.height}">
<meta property="og:image:alt" content="Quorvell, and a golden twenty-sided die">
<meta name="twitter:card" content="summary_large_image">`
}

/** Tells search engines what the product is. */
export function structuredDataTag(): Html {
  const about = {
    '@context': 'https://schema.org',
    '@type': 'SoftwareApplication',
    name: 'Quorvell',
    description: WHAT_WE_ARE,
    url: `${CANONICAL}/`,
    image: BANNER.address,
    applicationCategory: 'GameApplication',
    operatingSystem: 'Windows, Linux',
    offers: { '@type': 'Offer', price: '0', priceCurrency: 'USD' },
  }
  return html`<script type="application/ld+json">${jsonForScript(about)}</script>`
}
