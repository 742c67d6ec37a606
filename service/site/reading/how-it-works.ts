import { html } from '../../../ground/pages/html.ts'

export const HOW_IT_WORKS = html`<p class="lede">One of you hosts the game on their own computer. The others open a link. That is the whole idea, and this page tells what happens behind it.</p>

<h2>Somebody hosts, everybody else joins</h2>
<p>One person installs the app and presses “Host Game”. From then on that computer is the table. It holds the map, the characters, the dice and the log, and it decides what each player may see.</p>
<p>Everybody else opens a link. They install nothing, buy nothing and need no account. A browser and the app show the same table.</p>

<h2>You do not have to understand your router</h2>
<p>A home connection lets you call out, and turns away whoever calls in. That is good, and it’s why hosting at home usually begins with an evening of router settings.</p>
<p>Not here. Press “Share”, and your computer calls our service. Your friends come to the service too, and it hands their messages down the line that you opened. Your router stays as it was, and your players never learn the address of your home. Until you press “Share”, none of this happens: without it, a game is for your own network alone.</p>

<h2>What the evening actually looks like</h2>
<ul>
<li><b>A map, or none at all.</b> Take any picture, draw walls over it, and put in doors that open, lock and can be picked. Or leave the map out, and just talk and roll.</li>
<li><b>Fog of war that is actually hidden.</b> The host works out what each character sees, and sends each player that much. The rest isn’t painted over in the browser. It never gets there.</li>
<li><b>Dice that cannot be fudged.</b> Every die falls on the host’s computer, and the log shows how each total came about.</li>
<li><b>Character sheets that do the arithmetic.</b> A sheet remembers what you chose and what happened to you. All else is worked out from the rules each time, so a new belt or a bad condition counts at once, everywhere.</li>
</ul>

<h2>Where your campaign lives</h2>
<p>In ordinary files, in a folder on the host’s computer. Copy the folder and you have copied the campaign. You can also save a table as one file, with its characters, its maps’ walls, the party’s loot and the last of its log, and open it on another computer. Pictures and music have to be added again there. With a membership from Pro up you can keep such files on your account.</p>
<p>When you share a game, its messages pass through our service on their way to your friends. We hand them on and keep none of them. The <a href="/privacy">privacy policy</a> says so at more length.</p>

<h2>What you need</h2>
<p>For the host, a computer with Windows or Linux. For everybody else, a browser: a laptop, a tablet or a phone will do.</p>
<p><a href="/download">Get the app</a>, or read <a href="/why-quorvell">what makes it different</a>.</p>`
