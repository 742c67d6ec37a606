import { type Html, html } from '../../../ground/pages/html.ts'
import { type Counts, packCounts } from './pack-counts.ts'

export function rules(counts = packCounts()): Html {
  /** The word alone when there is nothing to count. */
  const figure = (of: keyof Counts, word: string): Html => {
    const count = counts.ok ? counts[of] : 0
    return count > 0 ? html`<b class="count">${count}</b> ${word}` : html`${word}`
  }
  return html`<p class="lede">You can play on the first evening, without buying a book or typing one in. And when you want other rules, you can change these or write your own.</p>

<h2>5th Edition, from the System Reference Document</h2>
<p>The System Reference Document 5.2 holds the core of the 2024 rules. Its owner has released it under the <a href="https://creativecommons.org/licenses/by/4.0/">CC BY 4.0 license</a>, so it’s free for everybody, and it comes with Quorvell. What that gives you at a table:</p>
<ul>
<li>${figure('classes', 'classes')}, each with a subclass, and every class feature by level</li>
<li>${figure('species', 'species')} and the backgrounds from the document, with their traits written out</li>
<li>${figure('spells', 'spells')}, with slots, preparation and upcasting handled by the sheet</li>
<li>${figure('monsters', 'creatures')} in the bestiary, ready to drop into a fight</li>
<li>${figure('weapons', 'weapons')} with properties and masteries, and ${figure('gear', 'pieces of gear')} with their real weights and prices</li>
<li>${figure('feats', 'feats')}, the conditions, and the rules for rests, coins and carrying things</li>
</ul>
<p>The builder takes you through a new character one choice at a time, and says what each choice brings. When you gain a level, it asks only what is new, and the sheet works out the rest.</p>

<h2>A second ruleset, on purpose</h2>
<p>Kessary is a small game of ours about a country that the sea has left. It has no classes, no levels and no twenty-sided die. You throw a handful of stones and count the white ones. We wrote it because it’s fun, and because it shows that Quorvell itself knows no game. Whatever Kessary can do, yours can too.</p>
<p>There is a third one as well: Fantasy d20, which you can read in ten minutes, and copy to begin a game of your own.</p>

<h2>Your own rules</h2>
<p>A ruleset is a file of data, and the app has an editor for it. You fill in a form, see the character sheet beside it, and are told about mistakes while you make them, by the same check that opens the game at your table. What you make lies beside your saved games, on your own disk.</p>
<p>Its formulas can add, compare and roll. They are read and worked out step by step, and never run as a program. That is why there is no macro language, and why you can open a stranger’s game without a second thought.</p>

<h2>What we will not do</h2>
<p>We ship only what is free to share. We don’t import other books, we don’t hand them out, and we don’t take them into the shop unless their owner has agreed. Quorvell isn’t connected with the publisher of any game.</p>

<p><a href="/download">Get the app</a> · <a href="/how-it-works">How hosting works</a> · <a href="/why-quorvell">What makes it different</a></p>`
}
