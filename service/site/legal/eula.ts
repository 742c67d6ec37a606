import { html } from '../../../ground/pages/html.ts'
import { supportLink } from '../support-link.ts'
import { COMPONENTS } from './components.ts'
import type { LegalDocument } from './document.ts'
import type { OperatorTexts } from './operator-texts.ts'

export const eula = ({ who, maker }: OperatorTexts): LegalDocument => ({
  address: '/eula',
  heading: 'End User License Agreement',
  description: 'What you may do with the Quorvell desktop application, in plain words.',
  covers: html`Quorvell desktop application`,
  summary: html`The application costs nothing. Run as many games with it as you like, for friends, for a club or for money. What you make with it is yours. Don't sell the application itself, and don't use it against other people. It comes without a guarantee, and you can remove it whenever you want.`,
  questions: supportLink(),
  sections: [
    [
      'Agreement',
      html`<p>This is an agreement between you and ${who}, called "we" and "us" from here on. It is about the Quorvell desktop application, the program with which you host games from your own computer. By installing or using it you agree to it. If you don't agree, don't install the application, or remove it again.</p>
<p>Your account and everything on our website have rules of their own, the <a href="/terms">Terms of Service</a>. What we know about you is in the <a href="/privacy">Privacy Policy</a>.</p>`,
    ],
    [
      'License granted',
      html`<p>You may install the application on every computer that you own or look after, and use it to prepare, run and play games. You may do that at home, at a club, at a school or in a shop, and you may take money for running a game. You may keep copies of the installer.</p>
<p>This license costs nothing, and everybody gets the same one. It lasts until it ends as section 11 says. How many friends can join by a code, and whether you can add music of your own and more game masters, depends on your membership; the application tells you when you reach a limit.</p>`,
    ],
    [
      'What you may not do',
      html`<ul>
<li>Sell or rent out the application, or hand on a changed copy as if it came from us.</li>
<li>Get round the limits of a membership, or help others to.</li>
<li>Use it to get into a computer, a table or an account that isn't yours, or to spread software that does harm.</li>
<li>Use it for anything that the law forbids.</li>
</ul>
<p>You may look at how it works wherever the law gives you that right.</p>`,
    ],
    [
      'Who owns what',
      html`<p>The application is ours, apart from the pieces that others made (section 5). What you make with it is yours: your characters, maps, campaigns and game systems. They are ordinary files on your computer, and we claim no right to them.</p>
<p>You don't need to ask us before you stream or record a game. Do ask the people at your table.</p>`,
    ],
    [
      "Other people's software inside this one",
      html`<p>The application contains work that others have published under open licenses. Those licenses go on applying to it:</p>
<ul>${COMPONENTS.map(([name, , licence]) => html`<li>${name} (${licence})</li>`)}</ul>
<p>These bring smaller pieces of their own, under the MIT, ISC or BSD license. The server runs on Node.js (MIT).</p>
<p>The rules for fifth edition games come from the System Reference Document 5.2, under the <a href="https://creativecommons.org/licenses/by/4.0/">CC BY 4.0 license</a>: this work includes material from the System Reference Document 5.2.1 ("SRD 5.2.1") by Wizards of the Coast LLC, available at <a href="https://www.dndbeyond.com/srd">dndbeyond.com/srd</a>. We restructured and summarised it. You may use that material yourself, under the same license.</p>`,
    ],
    [
      'Updates',
      html`<p>The application asks our service whether there is a newer version. In doing so it says which kind of system it runs on, and nothing about you. It checks that an update really comes from us before it uses it, and starts with it the next time. Some updates need a new installer, which you fetch yourself.</p>
<p>An older version goes on running on your computer. Players whose version is too different from yours may have to update before they can join you.</p>`,
    ],
    [
      'Hosting a game means running a server',
      html`<p>While you host, your computer is a server. People in your own network can reach it, and people elsewhere can once you share the game or open your network to them. So a few things are up to you:</p>
<ul>
<li>Give the table a password if people you don't know could reach it.</li>
<li>Give its address and its code only to people you want there. You can remove anybody, for a while or for good.</li>
<li>What your players write and upload is kept on your computer. If they ask you to delete it, that is for you to do: we don't have it.</li>
</ul>`,
    ],
    [
      'NO WARRANTY',
      html`<p>THE APPLICATION IS PROVIDED "AS IS" AND "AS AVAILABLE", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING THE WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE, TITLE AND NON-INFRINGEMENT, AS FAR AS THE LAW ALLOWS.</p>
<p>In plain words: we can't promise that it never fails, that it suits every computer, or that no game is ever lost. Keep a copy of what you would miss. ${maker}</p>`,
    ],
    [
      'LIMITATION OF LIABILITY',
      html`<p>AS FAR AS THE LAW ALLOWS, WE ARE NOT LIABLE FOR ANY INDIRECT, INCIDENTAL, SPECIAL OR CONSEQUENTIAL DAMAGE, OR FOR LOST DATA, PROFIT OR BUSINESS, THAT COMES FROM THE APPLICATION OR FROM NOT BEING ABLE TO USE IT. OUR WHOLE LIABILITY IS LIMITED TO WHAT YOU PAID US IN THE TWELVE MONTHS BEFORE, OR TO 50 US DOLLARS IF THAT IS MORE.</p>
<p>This doesn't limit what the law says can't be limited, such as liability for harm that we cause on purpose, for death or injury, or towards you as a consumer.</p>`,
    ],
    [
      'Your responsibility for your use',
      html`<p>You decide what you play, whom you invite and what you put on the table. See to it that you may use the pictures, music and texts that you bring. If somebody holds us responsible for something that you did with the application against this agreement or against the law, you have to make good what that costs us, as far as the law provides for it.</p>`,
    ],
    [
      'Ending it',
      html`<p>You can end this agreement at any time by removing the application. If you seriously break section 3, we may end it too, and you then have to remove the application. Either way your games remain yours, and the files on your computer stay where they are until you delete them.</p>`,
    ],
    [
      'Export and government use',
      html`<p>Some countries forbid taking software to certain places or giving it to certain people. Keep to the laws of that kind that apply to you. The application uses the same encryption as any web browser.</p>
<p>For the government of the United States this is commercial computer software: its offices get the same rights as everybody else, and no others.</p>`,
    ],
    [
      'Governing law',
      html`<p>The law of the place where we are established applies, and its courts decide. If you are a consumer, you keep every right that the law of your own country gives you, and you may also go to the courts there.</p>`,
    ],
    [
      'Everything else',
      html`<p>If a part of this agreement turns out not to be valid, the rest still is. If we don't insist on something once, we may still insist on it later. You can't hand this agreement on to somebody else, but they can have one of their own by installing the application. A new version of the application may come with a new version of this agreement; the one that came with yours goes on applying to yours.</p>`,
    ],
  ],
})
