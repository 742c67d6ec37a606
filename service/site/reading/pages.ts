// What people read before they download anything.
import type { Express } from 'express'
import { CANONICAL } from '../../../ground/hosts/hosts.ts'
import { type Html, html } from '../../../ground/pages/html.ts'
import { bodyStyle } from '../../page-frame/page-files.ts'
import { shell } from '../shell.ts'
import { HOW_IT_WORKS } from './how-it-works.ts'
import { rules } from './rules.ts'
import { WHY_QUORVELL } from './why-quorvell.ts'

const LINKS = html`<p class="more"><a href="/how-it-works">How it works</a> · <a href="/why-quorvell">Why Quorvell</a> · <a href="/rules">The rules included</a> · <a href="/download">Download</a> · <a href="/faq">Help &amp; FAQ</a></p>`

interface Words {
  heading: string
  /** For search engines and link previews. */
  title: string
  description: string
  text: Html
}

function page(route: string, { heading, title, description, text }: Words): Html {
  const body = html`<h1>${heading}</h1>
${text}
${LINKS}
${bodyStyle('site/reading')}`
  return shell(heading, body, { title, description, url: CANONICAL + route })
}

export const PAGES: Record<string, () => Html> = {
  '/how-it-works': () =>
    page('/how-it-works', {
      heading: 'How Quorvell works',
      title: 'How Quorvell works — self-hosted tabletop roleplaying',
      description:
        'Your own computer runs the game and your friends open a link. No port forwarding, no monthly fee per table, and campaigns that live in a folder you own.',
      text: HOW_IT_WORKS,
    }),
  '/why-quorvell': () =>
    page('/why-quorvell', {
      heading: 'What makes Quorvell different',
      title: 'What makes Quorvell different — a tabletop you own',
      description:
        'Your campaign is a folder on your own disk, joining a game is always free, and the rules are data rather than something you rent. The trade-offs, said plainly.',
      text: WHY_QUORVELL,
    }),
  '/rules': () =>
    page('/rules', {
      heading: 'The rules that come with it',
      title: 'The rules included — free 5th Edition, and your own',
      description:
        'A complete SRD 5.2 ruleset comes in the box under CC BY 4.0, with a second dice-pool game to prove the engine knows no game. Write your own as a file.',
      text: rules(),
    }),
}

export function mountPages(app: Pick<Express, 'get'>): void {
  for (const [route, write] of Object.entries(PAGES)) {
    app.get(route, (_request, response) => {
      response.set('Cache-Control', 'no-cache').type('html').send(write().html)
    })
  }
}
