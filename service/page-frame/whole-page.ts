import { type Html, html } from '../../ground/pages/html.ts'
import { metaTags, type PageMeta } from './head-tags.ts'
import { pageStyle } from './page-files.ts'

interface Head {
  title: string
  /** For search engines and link previews. */
  meta?: PageMeta
  /** What they are told to leave alone; a page without `meta` is not for them at all. */
  robots?: string | null
  /** The room whose looks come after those that all pages share, such as "cloud". */
  room?: string
  /** For everybody, whatever their system says. */
  dark?: boolean
  more?: Html
}

/** Everything around the body, which brings its own element. */
export function wholePage(
  { title, meta, robots = meta ? null : 'noindex', room, dark = false, more }: Head,
  body: Html,
): Html {
  return html`<!doctype html>
<html lang="en"${dark && html` data-theme="dark"`}>
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
${robots && html`<meta name="robots" content="${robots}">\n`}${meta && metaTags(meta)}
<link rel="icon" href="/icon.svg" type="image/svg+xml">
<script defer src="/old-browser.js"></script>
${pageStyle(room)}${more}
</head>
${body}
</html>`
}
