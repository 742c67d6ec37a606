import type { Express } from 'express'
import { CANONICAL } from '../../ground/hosts/hosts.ts'
import { type Html, html } from '../../ground/pages/html.ts'
import { TAGLINE, WHAT_WE_ARE } from '../page-frame/brand.ts'
import { shell } from './shell.ts'
import { supportLink } from './support-link.ts'

/** What the product is and does. */
export function mountAbout(app: Pick<Express, 'get'>): void {
  app.get('/about', (_request, response) => {
    const meta = {
      title: `Quorvell — ${TAGLINE}`,
      description: WHAT_WE_ARE,
      url: `${CANONICAL}/about`,
    }
    response.type('html').send(shell('About Quorvell', page(), meta).html)
  })
}

const page = (): Html => html`<h1>About Quorvell</h1>
<p class="lede">${WHAT_WE_ARE}</p>
<p>One person hosts the game. Everybody else opens a link, types a name and sits down, in any browser, on a computer, a tablet or a phone. Joining needs no account and costs nothing. Friends who live elsewhere come with a code of six characters, and nobody has to touch a router.</p>
<h2>An evening at the table</h2>
<ul>
<li><b>Maps that keep their secrets.</b> Walls, doors and light decide what a character sees. Each player is sent that much and no more, so there is nothing hidden in the browser to find.</li>
<li><b>Dice that everybody sees.</b> The host’s computer rolls every die, and the log shows how each total came about.</li>
<li><b>Sheets that do the arithmetic.</b> Bonuses, conditions, spell slots and rests are worked out from the rules, and what changed is shown.</li>
<li><b>A log of the evening,</b> with what was said, rolled and found. Its last lines are still there next week.</li>
</ul>
<h2>Your game is yours</h2>
<p>A game that you host is a handful of files in a folder on your own computer. You can copy it, move it and keep it. You don’t rent it from anybody, and it opens without us.</p>
<h2>Rules are data</h2>
<p>A complete set of rules for fifth edition games comes in the box, from the System Reference Document 5.2 under the CC BY 4.0 license, with two small games of our own beside it. Each is a file that you can read and change. The app has an editor in which you make your own, with the character sheet beside it.</p>
<p><a href="/download">Get the app</a>, or read <a href="/how-it-works">how hosting works</a>.</p>
<h2>Talk to us</h2>
<p>You can find a group, ask for help and show what you made in <a href="${CANONICAL}/community">our forums</a> and on <a href="/discord">Discord</a>. Something doesn’t work, or could be better? Write to ${supportLink()}. A person reads it.</p>`
