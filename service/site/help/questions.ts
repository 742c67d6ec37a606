// What players and GMs ask, in their words. The answers are for people who press buttons: they name what stands on
// the screen, and no command, file or setting. Words that are set off by a tag end with their own full stop, or stand
// alone, because search engines get the answers without tags.
import { CANONICAL, PLAY_ADDRESS } from '../../../ground/hosts/hosts.ts'
import { type Html, html } from '../../../ground/pages/html.ts'
import { allowanceFor } from '../../../ground/tiers.ts'
import { takesMoney } from '../../payments/mode.ts'

export interface Question {
  /** Its own address on the page, by which mails and refusals name it. */
  anchor: string
  question: string
  answer: Html
}

export interface Section {
  title: string
  items: readonly Question[]
}

const ask = (anchor: string, question: string, answer: Html): Question => ({
  anchor,
  question,
  answer,
})

/** Asked for when the server starts: one answer depends on whether anything can be paid for. */
export function sections(): readonly Section[] {
  return [
    { title: 'Getting started', items: gettingStarted() },
    { title: 'At the table', items: AT_THE_TABLE },
    { title: 'Your account', items: YOUR_ACCOUNT },
    { title: 'Keeping a table pleasant', items: KEEPING_IT_PLEASANT },
  ]
}

function gettingStarted(): readonly Question[] {
  const { maxGames, maxPlayers } = allowanceFor('free')
  return [
    ask(
      'what-is-it',
      'What is Quorvell?',
      html`<p>A table for roleplaying games, for friends who can’t all sit at the same one. One of you hosts the game with our app, and it runs on that computer. Everybody else opens a link in a browser and sits down, with maps, dice, character sheets and a log of what happened.</p>
<p><a href="/about">More about Quorvell</a></p>`,
    ),
    ask(
      'install',
      'Do I need to install anything to play?',
      html`<p>No. A browser is enough, on a computer, a tablet or a phone. Only whoever hosts the game installs the app, on Windows or Linux.</p>`,
    ),
    ask(
      'free',
      'Is it free?',
      html`<p>Joining a game never costs anything. Hosting is free too. On your own computer you need no account for it, and you keep as many games as you like. With a free account up to ${maxPlayers} friends can join by a code, and our service keeps up to ${maxGames} games for you. A membership makes your tables bigger and adds cloud saves. ${
        !takesMoney() &&
        'Payments aren’t open yet, so nobody is charged for anything at the moment.'
      }</p>
<p><a href="/membership">What each membership includes</a></p>`,
    ),
    ask(
      'shop',
      'What is the shop?',
      html`<p>It has memberships, game systems and content for your table, such as bestiaries and adventures. Once you own a game system, you can host games with it. Your players need to own nothing.</p>
<p><a href="${CANONICAL}/shop">Look around the shop</a></p>`,
    ),
    ask(
      'request',
      'Can I ask for something to be added to the shop?',
      html`<p>Yes. The forum has a board for it, where you ask for a book, a set or a module, and everybody votes. We look at the most wanted ones first. We only ever add what its owner has agreed to, or what is openly licensed.</p>
<p><a href="${CANONICAL}/community/shop-requests">See what others ask for</a></p>`,
    ),
    ask(
      'cloud',
      'What are cloud saves?',
      html`<p>Copies of your games that are kept on your account, so that they outlive a broken computer and can be opened on another one. They come with every membership from Pro up. At your table press “GM” and then “Save to my cloud”. To go on elsewhere, download the copy from your cloud saves, host a game there, press “GM” again and choose “Restore from a file”. It opens as a table of its own and replaces nothing. Pictures and music aren’t in the copy, so add them again there.</p>
<p><a href="/cloud">Your cloud saves</a></p>`,
    ),
    ask(
      'discord',
      'Is there a Discord?',
      html`<p>Yes, and it’s a good place to find players, to get help, or just to talk. You can connect your account to it from the forums. Your membership then shows there as a role.</p>
<p><a href="/discord">Join us on Discord</a></p>
<p><a href="${CANONICAL}/community">Go to the forums</a></p>`,
    ),
    ask(
      'host',
      'How do I run a game?',
      html`<ol>
<li>Download the app and install it.</li>
<li>Open it and press “Host Game”.</li>
<li>Type your name, call the game something, choose its rules, and press “Start the game”.</li>
</ol>
<p>You are its game master. If the table shouldn’t be open to everybody who finds it, give it a password there, or later under “At the table”.</p>
<p><a href="/download">Get the app</a></p>`,
    ),
    ask(
      'join',
      'How do my friends join my game?',
      html`<p>Friends in the same network open the address that the app shows you, in any browser.</p>
<p>For everybody else, press “Share” in the app. You get a code of six characters and a link to send.${CANONICAL && ` Whoever only hears the code opens ${PLAY_ADDRESS}/g/ followed by the code.`} There is nothing to set up in your router, and your own address stays private. Sharing needs an account with a confirmed email address; your friends need none.</p>`,
    ),
    ask(
      'mac',
      'Is there a Mac version?',
      html`<p>Not yet. On a Mac you can join any game in your browser, and nothing is missing there. Only hosting needs the app, and so a computer with Windows or Linux.</p>`,
    ),
    ask(
      'unknown-publisher',
      'Windows says the installer is from an "unknown publisher". Is it safe?',
      html`<p>It is, if you got it from our download page. Windows says that of every program whose maker hasn’t bought a certificate, and we haven’t yet. If your browser holds the file back, choose “Keep”. When Windows says that it protected your PC, choose “More info” and then “Run anyway”.</p>
<p>If you’d like to be certain, every file has a SHA-256 fingerprint on the download page. When yours has the same one, it is the file that we built.</p>
<p><a href="/download">Compare the fingerprints</a></p>`,
    ),
    ask(
      'updates',
      'How do updates work?',
      html`<p>The app looks for a new version when it opens. Most are small. It fetches them by itself, checks that they really come from us and arrived whole, and uses them from the next start on. If a new version doesn’t run on your computer, the one before it comes back. Now and then the whole app has to be replaced, and then it offers you the new installer.</p>`,
    ),
  ]
}

const AT_THE_TABLE: readonly Question[] = [
  ask(
    'games',
    'What games can I play?',
    html`<p>Fifth edition games, with the complete rules of the System Reference Document 5.2. Beside them are two small games of ours: Fantasy d20, which you can read in ten minutes, and Kessary, where you throw a handful of stones and count the white ones. And you can make a game of your own.</p>`,
  ),
  ask(
    'own-game',
    'Can I make my own game?',
    html`<p>Yes. In the app press “Make or edit a game system”. You fill in a form, and beside it stands the character sheet that it makes. What doesn’t work yet is marked where it stands, and only a game that works is saved. If you are hosting it just then, your table has the new rules at once.</p>
<p>Friends who come with a code can play it too. They just don’t see the pictures that you put into its rules.</p>`,
  ),
  ask(
    'dice',
    'Who rolls the dice?',
    html`<p>The host’s computer rolls every die, never a player’s browser. So nobody can change a result, and everybody sees each die as it fell. The GM can also roll in secret. The others then see that something was rolled, and no number.</p>`,
  ),
  ask(
    'advantage',
    'How does advantage work?',
    html`<p>In a fight it is worked out for you. A condition, an enemy whom you can’t see, or one who stands too close to your bow changes your roll by itself, and the reason stands beside the result. If your GM grants you advantage for something else, take two dice in the tray and choose “Keep highest”.</p>`,
  ),
  ask(
    'fog',
    'Can players see the whole map?',
    html`<p>No. The host works out what each token can see, past walls and closed doors and as far as the light goes, and sends each player that much and nothing else. There is nothing hidden in their browser to find. A GM who wants to show everything can turn the fog off.</p>`,
  ),
  ask(
    'private-sheet',
    'Can other players see my character sheet?',
    html`<p>No, only you and the GM can open it. The others see your name, your token, and how badly you are hurt.</p>`,
  ),
  ask(
    'connection',
    'What happens if my internet drops?',
    html`<p>Your seat stays yours, with your character in it. The others see that you are reconnecting, and your page goes on trying until it has taken you back. You can also close it and open the same address again later.</p>`,
  ),
  ask(
    'restarting',
    'The game said it is "updating" and will restart.',
    html`<p>Then our service is about to start again with a new version. Everybody at a table is told, usually half an hour before, and the notice counts down. Nothing is lost. Your page reconnects by itself a moment later, and the game goes on where it was.</p>`,
  ),
  ask(
    'seat-code',
    'How do I carry on from another device?',
    html`<p>With your seat code. Open “At the table”, and press “Show” under “Your seat”. On the other device find the same game, press “Played here before on another device?” and paste the code. Use the name that you had. Show the code to nobody, because whoever has it can play as you. If you have lost it, sit down under another name, and your GM gives you your old seat under “At the table”.</p>`,
  ),
]

const YOUR_ACCOUNT: readonly Question[] = [
  ask(
    'need-account',
    'Do I need an account?',
    html`<p>Not to play. Type a name and sit down. An account is free, and you need one to share a game from home with a code, to start one on our service, to write in the forum, and to keep what you get in the shop.</p>`,
  ),
  ask(
    'confirm-email',
    'Why do I have to confirm my email address?',
    html`<p>So that you can get back in if you forget your password, and so that nobody signs up with an address that isn’t theirs. Until it is confirmed you can play, but you can’t share a game, start one on our service, write in the forum or buy anything.</p>
<p>The link in our mail works for a day. If there is no mail, look among the spam. Your profile can send it again.</p>`,
  ),
  ask(
    'new-device-code',
    'Why was I asked for a code when I signed in?',
    html`<p>Because your account didn’t know that device yet. We sent six digits to your email address, so that a stolen password alone lets nobody in. They work for ten minutes. Leave “Trust this device” ticked, and you won’t be asked there again.</p>
<p>If you get such a mail without signing in, somebody knows your password. Change it.</p>`,
  ),
  ask(
    'forgot',
    'I forgot my password.',
    html`<p>Press “Forgot your password?” where you sign in. We mail you a link to set a new one. It works for an hour. If you only want to get in, press “Email me a sign-in link” instead. That one works once, for a quarter of an hour.</p>`,
  ),
  ask(
    'change-email',
    'How do I change my email address?',
    html`<p>Open your profile, choose “Change email address”, and type the new one and your password. We send a link to the new address, and nothing changes until you open it. Your old address is told as well, and for a week the link in that mail takes the change back.</p>`,
  ),
  ask(
    'someone-else',
    'I think somebody else has been in my account.',
    html`<ol>
<li>Change your password in your profile. That signs out every other device. If the password doesn’t work any more, press “Forgot your password?” where you sign in.</li>
<li>Look under “Devices you trust” and press “Sign out everywhere else”. Every device then needs a code from your mailbox again.</li>
<li>If your email address was changed, look for our mail at the old one. For a week, the link in it puts the address back and signs everybody out.</li>
<li>Tell us, at the end of this page. We can see more than you can.</li>
</ol>`,
  ),
  ask(
    'data',
    'What do you keep about me?',
    html`<p>What an account needs: your username, your email address, a scrambled form of your password, the terms that you agreed to, and whether you want news from us. Then whatever you add yourself, such as posts, purchases and cloud saves. Nobody counts what you do at your table. Under “Your data” in your profile you can download what your account holds, or delete the account.</p>
<p><a href="/privacy">The whole list, and how long we keep it</a></p>`,
  ),
]

const KEEPING_IT_PLEASANT: readonly Question[] = [
  ask(
    'gm-tools',
    "I'm the GM and somebody is spoiling the game.",
    html`<p>Open “At the table” and choose them under “People at this table”. You have four ways, from a hint to a closed door:</p>
<ul>
<li>“Ask to step away” takes them from the table. They can come straight back.</li>
<li>“Mute” stops their messages for a while. They keep their seat, their character and their turn.</li>
<li>“Time out” keeps them away until the time is up.</li>
<li>“Ban” keeps them away until you say otherwise.</li>
</ul>
<p>Whoever is muted or kept out is listed below, and you can let them back at any time.</p>`,
  ),
  ask(
    'report',
    'How do I report somebody — even the GM?',
    html`<p>Open “At the table” and press the flag beside their name. Your report goes to our staff and not to the GM, and nobody at the table is told. If you are the GM there is no flag: write to us at the end of this page.</p>
<p>That works for games on our service. We don’t see the games that people host at home, so the flag there leads you to us by another way: write to us at the end of this page.</p>`,
  ),
  ask(
    'names',
    'Why was a name refused?',
    html`<p>Names that everybody has to read pass a filter for slurs. It knows a great many harmless words that look like one, but not all of them. If yours is a real name or a genuine word, tell us at the end of this page, and we’ll fix the list.</p>`,
  ),
]
