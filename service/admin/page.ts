import { CANONICAL } from '../../ground/hosts/hosts.ts'
import { type Html, html } from '../../ground/pages/html.ts'
import { CODE_DIGITS, MAX_LINE } from '../../protocol/index.ts'
import { wholePage } from '../page-frame/whole-page.ts'

/** On the desk's own host "/" leads back to the desk, so that these name the public service. */
const link = (path: string): Html => {
  return html`<a href="${CANONICAL}${path}">${CANONICAL.replace(/^https?:\/\//, '')}${path}</a>`
}

/** Always dark. Its script opens the parts that whoever sits here may see, and fills them. */
export const adminPage = (): Html =>
  wholePage(
    { title: 'Quorvell admin', robots: 'noindex, nofollow', room: 'admin', dark: true },
    html`<body>
<header class="mast"><h1><span class="wordmark">Quor<b>vell</b></span> admin</h1><p id="who">Checking…</p></header>
<main>
${signIn()}
<section class="card door" id="no-access" hidden>
<p>This account doesn’t have access to the admin console.</p>
<button type="button" class="button" id="sign-out">Sign out</button>
</section>
<div id="desk" hidden>
<section class="terminal">
<h2>Terminal</h2>
<div class="output" id="output" role="log" aria-label="Answers" tabindex="0"></div>
<form class="prompt" id="prompt"><label for="command">&gt;</label><input id="command" aria-label="Command" placeholder="type help" maxlength="${MAX_LINE}" autocomplete="off" autocapitalize="none" spellcheck="false"></form>
</section>
<section>
<div class="head"><h2>Games running now</h2><span class="muted" id="games-sum"></span><button type="button" class="button" data-look="quiet" id="refresh-games">Refresh</button></div>
<p class="note">Stopping a game sends everyone at it back to the game list. It stays saved, and its GM can host it again. Games can’t be deleted from here.</p>
<div class="rows"><table id="games" hidden><thead><tr><th>Game</th><th>Host</th><th>System</th><th>Here</th><th>Running</th><th>Players</th><td></td></tr></thead></table></div>
<p class="note" id="no-games" hidden>No games are running right now.</p>
</section>
<section class="accounts">
<div class="head"><h2>Accounts</h2><a class="button" data-look="quiet" id="marketing" href="/admin/api/marketing.csv" download hidden>Download marketing list (.csv)</a></div>
<p class="note" id="marketing-note" hidden></p>
<div class="rows"><table id="accounts"><thead><tr><th>Username</th><th>Email</th><th>Membership</th><th>Role &amp; console</th><th>Look after</th><th>Joined</th></tr></thead></table></div>
<div class="cards" id="cards"></div>
</section>
<p class="told" id="said" role="status"></p>
${shop()}
<div class="side-by-side">
<section id="requests" hidden>
<h2>Shop requests</h2>
<p class="note">What the community is asking for at ${link('/community/shop-requests')}, most votes first. Answer one on its own page — the status and your note are public.</p>
<div class="asked" id="asked" data-threads="${CANONICAL}/community/t/"></div>
</section>
<section id="discord" hidden>
<h2>Discord</h2>
<div class="bot" id="bot"></div>
</section>
</div>
</div>
</main>
<p class="told" id="problem" role="alert"></p>
<script src="/admin/page.js"></script>
</body>`,
  )

const signIn = (): Html => html`<form class="card door" id="sign-in" hidden>
<h2>Sign in</h2>
<div class="field"><label><span>Username or email</span><input class="input" id="login" autocomplete="username" autocapitalize="none" spellcheck="false" required></label></div>
<div class="field"><label><span>Password</span><input class="input" id="password" type="password" autocomplete="current-password" required></label></div>
<label class="tick"><input type="checkbox" id="remember" checked><span>Keep me signed in</span></label>
<div class="code-step" id="code-step" hidden>
<p id="code-sent"></p>
<div class="field"><label><span>Code from the email</span><input class="input" id="code" inputmode="numeric" maxlength="${CODE_DIGITS}" autocomplete="one-time-code"></label></div>
<label class="tick"><input type="checkbox" id="trust"><span>Trust this device</span></label>
</div>
<button class="button" data-look="main" id="go">Sign in</button>
<p class="refused" id="refused" role="alert"></p>
<p class="note" id="elsewhere" hidden>This page can’t do that check. Sign in at ${link('/sign-in')}, then reload this one.</p>
<a href="${CANONICAL}/?forgot=1">Forgot your password?</a>
</form>`

const shop = (): Html => html`<section id="shop" hidden>
<div class="head"><h2>Shop</h2><span class="tag" id="payments"></span></div>
<p class="note">What players see at ${link('/shop')}. Drafts are never shown; an item goes on sale when it has a price and "On sale" is ticked.</p>
<div class="shop">
<form class="card" id="item"></form>
<div class="rows"><table><thead><tr><th>Item</th><th>Kind</th><th>Gives</th><th>Price</th><th>State</th><td></td></tr></thead><tbody id="items"></tbody></table></div>
<div>
<h3>Community pick of the month</h3>
<p class="note">One game system or set of content a month, usually from the most-voted shop requests. Elite members get it for a week, Mythic for two, Ultimate for the whole month, from the 1st. Nobody is given it: while their window is open it counts as owned.</p>
<div class="card" id="pick"></div>
</div>
<div>
<h3>Game systems</h3>
<p class="note">Free: everybody can host it. For sale: only people who own it can host it (sell it as a shop item). Not published: nobody can start a new game with it. Tables already playing a system keep playing it either way.</p>
<div class="rows"><table><thead><tr><th>Game system</th><th>Where from</th><th>Offered as</th></tr></thead><tbody id="systems"></tbody></table></div>
</div>
<div class="wide" id="odd" hidden>
<h3>Payments to look into</h3>
<p class="note">“unmatched” belongs to nothing here, and “paid-again” is for something that its buyer had already. Look it up at Paddle by its event, and refund it there, or give them what it was for. It stays here for 90 days.</p>
<div class="log" id="odd-orders" role="region" aria-label="Payments to look into" tabindex="0"></div>
</div>
<div class="wide">
<h3>Recent orders</h3>
<div class="log" id="orders" role="region" aria-label="Recent orders" tabindex="0"></div>
</div>
</div>
</section>`
