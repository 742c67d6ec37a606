import type { Request } from 'express'
import { CANONICAL } from '../../../ground/hosts/hosts.ts'
import { type Html, html } from '../../../ground/pages/html.ts'
import { TAGLINE, WHAT_WE_ARE } from '../../page-frame/brand.ts'
import { structuredDataTag } from '../../page-frame/head-tags.ts'
import { wholePage } from '../../page-frame/whole-page.ts'
import { sha256 } from '../digest.ts'
import {
  type Builds,
  INSTALLERS,
  type Installer,
  type InstallerKind,
  installerAddress,
} from '../installers.ts'
import { type Platform, platformOf, preferred } from '../platform.ts'
import { supportLink } from '../support-link.ts'
import { DRAWINGS, drawing } from './drawings.ts'
import { onLinux, onWindows } from './install-notes.ts'

const META = {
  title: 'Download Quorvell',
  description: WHAT_WE_ARE,
  url: `${CANONICAL}/download`,
}

const LINUX: readonly InstallerKind[] = ['deb', 'linux', 'linuxTar']

/**
 * The first thing that most people see of us. Every installer is on it for everybody, since people download on one
 * computer to carry to another.
 */
export async function downloadPage(builds: Builds, request: Request): Promise<Html> {
  const platform = platformOf(request)
  const order: InstallerKind[] =
    platform === 'linux' ? [...LINUX, 'windows'] : ['windows', ...LINUX]
  const installers = order.flatMap((kind) => builds[kind] ?? [])
  const start = preferred(builds, request)
  return wholePage(
    {
      title: `Download Quorvell — ${TAGLINE}`,
      meta: META,
      room: 'site/download',
      more: structuredDataTag(),
    },
    html`<body class="lamp">
${DRAWINGS}
<div class="page wide">
<header class="hero">
<h1 class="wordmark">Quor<b>vell</b></h1>
<p class="promise display">Play tabletop games with your friends, on a server that belongs to you.</p>
${waysIn(installers, platform)}
<p class="state" id="elsewhere" hidden></p>
<p class="state inline" id="started" role="status" hidden></p>
</header>
<main>
${PICTURE}
${platform === 'linux' && onLinux(builds)}
${onWindows()}
${WHAT_IT_IS}
${PLAYERS}
${installers.length > 0 && (await fingerprints(installers))}
<section class="part"><h2>macOS</h2><div class="text"><p class="muted">There is no macOS build yet; it has to be built on a Mac. Mac players can join any game from a browser, and only hosting needs the app.</p></div></section>
</main>
<footer class="site-foot"><a href="/about">About</a> · <a href="/faq">Help &amp; FAQ</a> · <a href="${CANONICAL}/shop">Shop</a> · <a href="${CANONICAL}/community">Forums</a> · <a href="/discord">Discord</a> · <a href="/terms">Terms of Service</a> · <a href="/privacy">Privacy Policy</a> · ${supportLink()}</footer>
</div>
<script src="/download.js"${start && html` data-start="${installerAddress(start)}"`}></script>
</body>`,
  )
}

/** One of them at most is gold: the installer that suits the visitor, or the browser where none does. */
function waysIn(installers: readonly Installer[], platform: Platform | null): Html {
  const [first] = installers
  const noneForLinux = platform === 'linux' && (!first || first.kind === 'windows')
  const browserFirst = platform === 'mac' || platform === 'mobile' || noneForLinux
  const browser = html`<a class="browser" id="browser" href="${CANONICAL}/"><span>Play in your browser</span> <small>no install needed</small>${drawing('go')}</a>`
  const buttons = installers.map((installer) => {
    const { kind, megabytes, version } = installer
    const suits = platform === 'linux' || kind === 'windows'
    const main = !browserFirst && suits && installer === first
    return html`<a${main && html` class="main"`} href="${installerAddress(installer)}"><span>${INSTALLERS[kind].label}</span> <small>${megabytes} MB · version ${version}</small>${drawing('down')}</a>`
  })
  return html`<div class="get${browserFirst && ' not-windows'}" id="get">
${browserFirst && browser}
${
  installers.length > 0
    ? buttons
    : html`<p class="none">No installer has been built yet. Play in your browser in the meantime — it's the same game.</p>`
}
${!browserFirst && browser}
</div>`
}

const PICTURE = html`<picture class="shown"><source media="(max-width: 620px)" srcset="/shown/phone-map.webp" width="720" height="1440"><source media="(prefers-color-scheme: light)" srcset="/shown/table-light.webp"><img src="/shown/table-dark.webp" width="1440" height="900" alt="A fight in a tavern: the chat with a critical hit, the map as far as Corin can see it, and Corin’s character sheet."></picture>`

const WHAT_IT_IS = html`<section class="part"><h2>What it is</h2><div class="text inline">
<p class="big">${WHAT_WE_ARE}</p>
<p class="muted">One person installs the app and presses “Host Game”. Everyone else joins from a link in a browser, with no install and no account. The game lives on the host’s computer. It’s free to play and free to host. <a href="/about">More about Quorvell</a></p>
</div>
<div class="points">
<div>${drawing('d4')}<h3>The rules are data</h3><p>A game’s rules are a file you can read and change, so a house rule is an edit, not a request.</p></div>
<div>${drawing('d20')}<h3>Dice you can trust</h3><p>The host’s computer rolls every die, and each roll shows the faces it landed on.</p></div>
<div>${drawing('d8')}<h3>Your table, your data</h3><p>A campaign is a few files on your own disk. Copy them and you have copied the game.</p></div>
<div>${drawing('d12')}<h3>Nothing watching</h3><p>No advertising, no trackers, and nobody counting what you do at your own table.</p></div>
</div></section>`

const PLAYERS = html`<section class="join"><div><h2>Players don't need this</h2><p class="muted">Only the host needs the app. If you’re joining a game tonight, ask your GM for the address and press “Play in your browser”. A phone will do.</p></div>
<figure aria-hidden="true"><img src="/shown/phone-chat.webp" width="360" height="720" alt="" loading="lazy"><img src="/shown/phone-map.webp" width="360" height="720" alt="" loading="lazy"></figure></section>`

async function fingerprints(installers: readonly Installer[]): Promise<Html> {
  const prints = await Promise.all(installers.map(({ file }) => sha256(file)))
  return html`<section class="part"><h2>Check what you downloaded</h2><div class="text">
<p class="muted">If you'd like to be sure a file is the one we built, these are their SHA-256 fingerprints:</p>
<dl class="prints">${installers.map(({ name }, at) => html`<div><dt>${name}</dt><dd>${prints[at]}</dd></div>`)}</dl>
<p class="small">On Windows: <code>certutil -hashfile FILE SHA256</code>. On Linux: <code>sha256sum FILE</code>.</p>
</div></section>`
}
