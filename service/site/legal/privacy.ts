import { type Html, html } from '../../../ground/pages/html.ts'
import { supportLink } from '../support-link.ts'
import { type LegalDocument, THE_SERVICE } from './document.ts'
import type { OperatorTexts } from './operator-texts.ts'

const COLLECTED: readonly (readonly [what: string, why: string, howLong: string])[] = [
  ['Username', 'So that other players know who you are.', 'Until you delete your account.'],
  [
    'Email address',
    'To check that it is you, to send the codes and links that you ask for, and to tell you when something about your account changes.',
    "Until you delete your account. When you change it, we also keep the one before, so that a change that wasn't yours can be undone.",
  ],
  [
    'Password',
    'To let you in, and nobody else. We keep only a scrambled form of it (section 4).',
    'Until you change it or delete your account.',
  ],
  ['Whether you want marketing email', 'To respect your answer.', 'Until you delete your account.'],
  [
    'Which version of the terms you accepted, and when',
    'To know what we agreed on, and to ask you again when the terms change.',
    'Until you delete your account.',
  ],
  [
    'Your characters, campaigns and table chat',
    'So that the game can go on next week.',
    "Games hosted on somebody's own computer are kept there, not here. Games hosted on our service stay until their game master deletes them.",
  ],
  [
    'Session cookie',
    'To keep you signed in.',
    'It ends when you sign out, after 7 days without a visit, and after 30 days at the latest. If you asked to stay signed in, that is 90 days and a year.',
  ],
]

const table: Html = html`<div class="scroll" tabindex="0" role="region" aria-label="What we collect"><table>
<thead><tr><th scope="col">What</th><th scope="col">Why</th><th scope="col">How long</th></tr></thead>
<tbody>${COLLECTED.map(
  ([what, why, howLong]) => html`<tr><td>${what}</td><td>${why}</td><td>${howLong}</td></tr>\n`,
)}</tbody>
</table></div>`

export const privacy = ({ who, server }: OperatorTexts): LegalDocument => ({
  address: '/privacy',
  heading: 'Privacy Policy',
  description: 'What Quorvell keeps about you, why, for how long, and how to get it or delete it.',
  covers: THE_SERVICE,
  summary: html`We keep what an account needs to work. We don't sell it, we show no advertising, and nobody follows you around. You can download what your account holds, or delete it, without asking us. A game that you host on your own computer is kept on your own computer.`,
  sections: [
    [
      'Who we are',
      html`<p>Quorvell is operated by ${who}. Write to us at ${supportLink()}.</p>
<p>This policy is about the service: its website, its accounts, and the games that run on it. Anybody can also run Quorvell on a computer of their own. What happens at such a table is between you and whoever hosts it.</p>`,
    ],
    [
      'What we collect',
      html`<p>To play as a guest you give a name, which the table keeps. An account has more:</p>
${table}
<p>Some things we keep only if you use what they are for:</p>
<ul>
<li><b>Trusted devices:</b> a random number in a cookie that lasts a year, a label such as "Firefox on Linux", and when the device was first and last used.</li>
<li><b>Purchases:</b> your membership, what you own, your orders, and the postal address that you gave for billing and tax. Other players never see that address.</li>
<li><b>Cloud saves:</b> the copies of your games that you put there.</li>
<li><b>Forum:</b> what you post and vote for, your status line and your pictures. All but the votes are public.</li>
<li><b>Discord:</b> your name and number there, if you connect the two.</li>
<li><b>Messages to us:</b> what you write, and where to reply. If you report somebody, only our staff see it.</li>
</ul>`,
    ],
    [
      "What we don't collect",
      html`<ul>
<li>No statistics about what you click, no advertising, and no trackers of other companies.</li>
<li>No network addresses. We see yours while we answer you. To slow down people who guess passwords we remember a scrambled form of it that can't be turned back, in memory only: it is gone when the server restarts.</li>
<li>No location, and no fingerprint of your device.</li>
<li>No card numbers. You give those to our payment partner, never to us.</li>
</ul>`,
    ],
    [
      'How your password is stored',
      html`<p>It isn't. We keep a value that is worked out from it with scrypt and a random salt. That takes a moment by design, so that whoever stole the list could test only few guesses. Nobody here can read your password, and nobody here will ever ask you for it.</p>
<p>We follow the <a href="https://pages.nist.gov/800-63-4/sp800-63b.html">NIST guidance on passwords</a>: at least 12 characters, and no rules about special characters. When you choose one, we ask the service Have I Been Pwned whether it has turned up in stolen lists. We send it the first five characters of a fingerprint that a great many other passwords share, and do the comparing ourselves.</p>`,
    ],
    [
      'How the rest is stored',
      html`<p>We would rather be plain about it: this is ${server}, not a data centre. So we keep little, and encrypt the files with the accounts, sign-ins, purchases, forum, messages to us and cloud saves. A copy of them is of no use without the key. Games hosted on our service are ordinary files on that computer.</p>
<p>Between you and us everything travels encrypted. When somebody shares a game from their own computer, its messages pass through our service to reach the players. We hand them on and keep none of them.</p>`,
    ],
    [
      'Who we share it with',
      html`<p>We sell your data to nobody. These companies do a part of the work, and get what they need for it:</p>
<ul>
<li><b>Cloudflare</b> carries everything between your browser and our service, and so sees your network address. It also checks that a person is signing up or signing in, and not a program.</li>
<li><b>Our mail provider</b> delivers our letters to your address.</li>
<li><b>Paddle</b> takes payments. It gets your email address from us, and the rest from you.</li>
<li><b>Discord</b> learns your membership if you connect your account there.</li>
<li><b>A storage provider</b> may hold copies of the cloud saves. They are encrypted before they leave us, and the key stays here.</li>
</ul>
<p>Beyond that we hand out data only when the law obliges us to.</p>`,
    ],
    [
      'Marketing email',
      html`<p>You get news from us only if you said yes to it, and you can change your answer in your profile at any time. Letters about the account itself, such as codes and warnings, come either way.</p>`,
    ],
    [
      'Your rights',
      html`<p>You may know what we have about you, have mistakes put right, take your data with you, have it deleted, and object to what we do with it. Most of that takes no letter: your profile has a part called "Your data", where you download what your account holds and where you delete it. For everything else write to ${supportLink()}.</p>
<p>If you think that we handle your data wrongly, you can complain to a data protection authority. In the European Union it is <a href="https://www.edpb.europa.eu/about-edpb/about-edpb/members_en">the one of your country</a>.</p>`,
    ],
    [
      'If something goes wrong',
      html`<p>If somebody gets at your data who shouldn't, we write to the address on your account as soon as we know: what happened, what it means for you, and what you should do. We also tell the authorities wherever the law asks for it.</p>`,
    ],
    [
      'Deleting your account',
      html`<p>Open your profile, go to "Your data", and delete the account with your password. It happens at once and can't be undone: you are signed out everywhere, and your account and your cloud saves are gone.</p>
<p>A few things stay. Your forum posts remain without your name. Messages that you sent us, records of payments and our notes of what staff have done are kept for as long as we need them. Games in which you played belong to their game masters, who can take you out of them.</p>`,
    ],
    [
      'Children',
      html`<p>You must be 13 or older to have an account, or as old as your country asks for where that is more. Younger players can join a game as a guest if a parent agrees. If a child has made an account without that, tell us and we delete it.</p>`,
    ],
    [
      'Where your data is',
      html`<p>On the computer that section 5 speaks of, and with the companies in section 6. Some of those work in the United States and in other countries, whose laws may protect you less than your own.</p>`,
    ],
    [
      'Changes',
      html`<p>When this policy changes, its version at the top does too, and we ask you to agree to it the next time you open Quorvell signed in.</p>`,
    ],
    ['Contact', html`<p>Write to ${supportLink()}. A person reads it.</p>`],
  ],
})
