import { CANONICAL, shopAddress } from '../../ground/hosts/hosts.ts'
import { type Html, html } from '../../ground/pages/html.ts'
import { TIERS } from '../../ground/tiers.ts'
import type { Tier, TierRecord } from '../../protocol/index.ts'
import { wholePage } from '../page-frame/whole-page.ts'
import { takesMoney } from '../payments/mode.ts'
import { sizeOf } from '../shop/benefits.ts'
import { supportLink } from './support-link.ts'

const META = {
  title: 'Quorvell memberships',
  description:
    'Joining is always free. Memberships make tables bigger, add cloud saves for your campaigns, and include the community’s pick of the month.',
  url: `${CANONICAL}/membership`,
}

/** As they are for everybody, whatever the shop does at the moment. */
const A_MONTH: Partial<Record<Tier, string>> = {
  free: 'Free',
  pro: '$4.99',
  elite: '$7.99',
  mythic: '$9.99',
  ultimate: '$15.99',
}

/** What the tag beside a player's name means. */
export function membershipPage(): Html {
  return wholePage(
    { title: 'Membership — Quorvell', meta: META },
    html`<body>
<div class="page wide">
<header class="site-head"><a class="wordmark" href="/">Quor<b>vell</b></a></header>
<main>
<div class="page-head"><h1>Membership</h1><p class="lede">What the tag beside your name means.</p></div>
<p class="notice inline"><b>Everyone plays free.</b> Joining a game never costs anything. A “Free Member” account hosts games with every free game system. Memberships make tables bigger, and are in <a href="${CANONICAL}/shop">the shop</a>. ${!takesMoney() && 'Payments there are not open yet, so subscribing charges nothing. '}Anyone who asks you for payment anywhere but ${shopAddress()} is not us.</p>
<div class="scroll" tabindex="0" role="region" aria-label="What each membership allows"><table class="figures">
<thead><tr><td></td><th scope="col">A month</th><th scope="col">Saved games you host</th><th scope="col">Players a table</th><th scope="col">GMs a table</th><th scope="col">Cloud storage</th><th scope="col">Pick of the month</th></tr></thead>
<tbody>
${TIERS.filter(({ key }) => key !== 'guest').map(row)}</tbody>
</table></div>
<div class="prose inline">
<p class="small">Each membership includes everything that the smaller ones have, with every free game system, all the free media and whatever you got in the marketplace. Paying by the year costs ten months. Players at a table do not count the GMs. Cloud storage keeps copies of your saved games on your account, for when you sit at another computer. The pick of the month is one Book, Set or Module that the community voted for, and it is yours for the weeks shown, from the 1st; four weeks are the whole month.</p>
<p><b>If you're over a limit,</b> nothing is taken away. Nobody who is seated is removed, and no saved game is deleted. You just can’t start another game, or seat another player, until you are under it again.</p>
</div>
</main>
<footer class="site-foot"><a href="/download">Download</a> · <a href="/faq">Help</a> · <a href="/terms">Terms</a> · <a href="/privacy">Privacy</a> · ${supportLink()}</footer>
</div>
</body>`,
  )
}

const row = ({ key, name, limits }: TierRecord) =>
  html`<tr><th scope="row">${name}</th><td>${A_MONTH[key]}</td><td>${limits.maxGames}</td><td>${limits.maxPlayers}</td><td>${limits.maxGMs}</td><td>${limits.cloudMB ? sizeOf(limits.cloudMB) : '—'}</td><td>${weeks(limits.featuredWeeks)}</td></tr>
`

function weeks(count: number | null): string {
  if (!count) return '—'
  return count === 1 ? '1 week' : `${count} weeks`
}
