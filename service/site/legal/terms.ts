import { html } from '../../../ground/pages/html.ts'
import { supportLink } from '../support-link.ts'
import { type LegalDocument, THE_SERVICE } from './document.ts'
import type { OperatorTexts } from './operator-texts.ts'

export const terms = ({ who, summary, kind }: OperatorTexts): LegalDocument => ({
  address: '/terms',
  heading: 'Terms of Service',
  description:
    'The rules of the Quorvell service, its accounts, memberships and forum, in plain words.',
  covers: THE_SERVICE,
  summary: html`Joining a game is free, and what you write stays yours. ${summary} Don't be cruel to other players, and don't use what isn't yours. A membership ends when you say so, at the end of the time that you have paid for. You can take your data with you and leave whenever you like.`,
  sections: [
    [
      "Who you're dealing with",
      html`<p>Quorvell is operated by ${who}, called "we" and "us" from here on. These terms are an agreement between you and us about the service: its website, its accounts, its forum and shop, and the games that run on it or through it. By using the service you agree to them.</p>
<p>The application that you install has <a href="/eula">a license of its own</a>. A game that somebody hosts on their own computer is theirs, and so are its house rules.</p>`,
    ],
    [
      'Your account',
      html`<p>You can join games without an account. If you make one, you must be 13 or older, or as old as your country asks for where that is more. Give an email address that you can read, since that is how you get back in. Keep your password to yourself. If you think that somebody else has been in your account, change the password and <a href="/faq#ask">tell us</a>.</p>`,
    ],
    [
      'Acceptable use',
      html`<p>A table full of friends can be as dark as its story needs. What counts is that everybody there wants it. On our service you may not:</p>
<ul>
<li>harass, threaten or humiliate people, or go on when they have asked you to stop;</li>
<li>show sexual content that involves children, in any form and in any story;</li>
<li>pass yourself off as somebody else, or as one of our staff;</li>
<li>send advertising, or use programs that flood the service with requests;</li>
<li>try to get into accounts, tables or computers that aren't yours, or to see what a game hides from you by anything but playing it;</li>
<li>do anything else that the law forbids.</li>
</ul>
<p>Game masters can mute, remove and ban people at their tables. You can report anybody to us, game masters included; they aren't told who did. We may hide posts, stop games and suspend accounts that break these rules.</p>`,
    ],
    [
      'Your content',
      html`<p>What you make is yours: characters, campaigns, maps, game systems, posts. You allow us to store it, to copy it and to show it, as far as the service needs that to do what you use it for, such as sending your map to your players. That permission ends when you delete the content, except for forum posts that others have answered: those stay, without your name if you delete your account.</p>
<p>Only put up what you have the right to use.</p>`,
    ],
    [
      'Memberships, what they cost, and stopping one',
      html`<p>Joining a game costs nothing, and a free account can host. A membership makes tables bigger and adds more; <a href="/membership">the memberships</a> are listed with what each costs a month. Our payment partner Paddle sells them and holds your card. You pay only after you have confirmed it there.</p>
<ul>
<li>A membership renews every month or every year until you stop it. You stop it in your profile, without giving a reason.</li>
<li>It then goes on until the end of the time that you have paid for. Nothing that you have made is deleted.</li>
<li>We don't refund time that has been paid for, except where the law gives you the right to it.</li>
<li>If you have more saved games than your account allows afterwards, you keep them all. You just can't start another until you are below the limit.</li>
</ul>`,
    ],
    [
      'Copyright complaints (DMCA)',
      html`<p>If something on our service uses your work without your permission, write to our copyright agent: ${who}, registered with the U.S. Copyright Office, at ${supportLink(undefined, 'Copyright notice')}. Tell us:</p>
<ul>
<li>which work is yours, and where on our service you found it;</li>
<li>how we can reach you;</li>
<li>that you believe in good faith that the use isn't allowed by you, by your agent or by the law;</li>
<li>that what you say is accurate, and, under penalty of perjury, that the work is yours or that you may act for its owner;</li>
<li>your name, as your signature.</li>
</ul>
<p>We then take it down and tell whoever put it up. They can answer that it was a mistake, and we pass that on to you. Accounts that do this again and again are closed.</p>`,
    ],
    [
      "Game rules and other people's books",
      html`<p>Quorvell comes with rules that their owners have released for everybody, such as the System Reference Document 5.2. Most other rulebooks belong to somebody. We neither include nor sell them without their owner's consent, and you may not put them into the forum or the shop. What you type up from your own shelf for your own table is between you and the book's license.</p>
<p>We are not connected with the publisher of any game.</p>`,
    ],
    [
      "What we don't promise",
      html`<p>The service may be slow or away now and then, and it restarts for updates, which we announce at the tables. Parts of it may change or end. We can't promise that nothing is ever lost: download a backup of any game that you would miss. That is the honest shape of ${kind}.</p>`,
    ],
    [
      'DISCLAIMER OF WARRANTIES',
      html`<p>THE SERVICE IS PROVIDED "AS IS" AND "AS AVAILABLE", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING THE WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE, TITLE AND NON-INFRINGEMENT, AS FAR AS THE LAW ALLOWS. WE DON'T ANSWER FOR WHAT OTHER PLAYERS SAY OR DO.</p>`,
    ],
    [
      'LIMITATION OF LIABILITY',
      html`<p>AS FAR AS THE LAW ALLOWS, WE ARE NOT LIABLE FOR ANY INDIRECT, INCIDENTAL, SPECIAL OR CONSEQUENTIAL DAMAGE, OR FOR LOST DATA, PROFIT OR BUSINESS, THAT COMES FROM THE SERVICE OR FROM NOT BEING ABLE TO USE IT. OUR WHOLE LIABILITY IS LIMITED TO WHAT YOU PAID US IN THE TWELVE MONTHS BEFORE, OR TO 50 US DOLLARS IF THAT IS MORE.</p>
<p>This doesn't limit what the law says can't be limited, such as liability for harm that we cause on purpose, for death or injury, or towards you as a consumer.</p>`,
    ],
    [
      'Your responsibility',
      html`<p>You answer for what you do with the service and for what you put on it. If somebody holds us responsible for something that you did against these terms or against the law, you have to make good what that costs us, as far as the law provides for it.</p>`,
    ],
    [
      'Ending things',
      html`<p>You can delete your account at any time under "Your data" in your profile. Download what it holds first, if you want to keep it. What stays behind is listed in the <a href="/privacy">Privacy Policy</a>.</p>
<p>We may suspend or close an account that breaks these terms. You are told why when you try to sign in. If you think that we are wrong, write to ${supportLink()}.</p>`,
    ],
    [
      'Changes to these terms',
      html`<p>When these terms change, the version at the top does too, and we ask you to agree the next time you open Quorvell signed in. If you don't agree, you can delete your account.</p>`,
    ],
    [
      'Disputes, and the law that applies',
      html`<p>Write to us first: most things can be settled in a letter. Otherwise the law of the place where we are established applies, and its courts decide. If you are a consumer, you keep every right that the law of your own country gives you, and you may also go to the courts there.</p>`,
    ],
    [
      'Odds and ends',
      html`<p>If a part of these terms turns out not to be valid, the rest still is. If we don't insist on something once, we may still insist on it later. You can't hand your account on to somebody else. If somebody else takes over the service, these terms go on applying between you and them, and we tell you beforehand.</p>`,
    ],
  ],
})
