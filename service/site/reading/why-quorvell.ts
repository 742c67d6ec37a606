import { html } from '../../../ground/pages/html.ts'

export const WHY_QUORVELL = html`<p class="lede">There are good ways to play online. This one is for people who would like to own their table. Here is what that gets you, and what it costs.</p>

<section class="point"><h3>The table is yours, not an account on somebody’s server</h3>
<p>A campaign can last for years, which is longer than many services do. Yours is a folder on your own disk. It opens without us, and without the internet if you all sit in one room. If we closed tomorrow, you would play on Thursday as always.</p></section>

<section class="point"><h3>One membership, not a fee for every seat</h3>
<p>Players never pay for sitting down. A free account hosts games, and if your group outgrows it, one membership makes the table bigger for everybody at it. When it ends, you lose no game and nobody loses a seat.</p></section>

<section class="point"><h3>The rules are data, so nobody has to rent them</h3>
<p>A game’s rules are one file that you can read, change and hand on. A house rule is an edit that you make tonight, and not a wish that you send to somebody. A complete set of rules is there from the start.</p>
<p><a href="/rules">What comes with it</a></p></section>

<section class="point"><h3>Nothing to set up before the first session</h3>
<p>The classes, the spells, the gear and the monsters are in the box, and a new character is a handful of questions. Your players get a link. The first thing that they do with Quorvell is play.</p></section>

<section class="point"><h3>What it does not do, said plainly</h3>
<ul>
<li><b>Somebody has to be hosting.</b> The table is open while the host’s computer is on. When it sleeps, so does the game.</li>
<li><b>There is no macro language.</b> A rule can’t run a program on your computer. That keeps games from strangers harmless, and it rules out some clever tricks.</li>
<li><b>It is young.</b> You may find an edge that we haven’t. Tell us, and save a copy of any game that you would miss.</li>
<li><b>No macOS build yet.</b> On a Mac you play in the browser. You can’t host there.</li>
</ul></section>

<h2>If that sounds right</h2>
<p><a href="/download">Get the app</a>, or read <a href="/how-it-works">how hosting works</a>.</p>`
