// What the operating system says when a program comes from people it doesn't know yet, and the way past it.
import { type Html, html } from '../../../ground/pages/html.ts'
import type { Builds } from '../installers.ts'

const note = (title: string, text: Html) =>
  html`<section class="part fine"><h2 class="label">${title}</h2><div class="text">${text}</div></section>`

export function onWindows(): Html {
  return note(
    'On Windows',
    html`<p>Your browser may say that the file “isn’t commonly downloaded”: choose <b>Keep</b> from the download’s menu. Then Windows shows “Windows protected your PC”: choose <b>More info</b>, then <b>Run anyway</b>. The installer is not code-signed yet; that is all it means.</p>
<p>It adds a Start-menu entry and a desktop shortcut, lets you choose where it goes, and is removed cleanly from the system’s settings. Where <b>Smart App Control</b> blocks it there is no way past it, and you can still join games in the browser.</p>`,
  )
}

const UNPACK = html`open the folder that appears, and double-click <b>quorvell</b> inside (or choose <b>Run as a Program</b> from its menu). It shows its windows with Chromium, Chrome, Edge or Brave, so one of them has to be installed.`

/** Only for whoever is on Linux, and about the packages that there are. */
export function onLinux({ deb, linux, linuxTar }: Builds): Html | null {
  if (deb) {
    return note(
      'On Linux',
      html`<p>On Ubuntu, Debian or Mint, double-click the file and press <b>Install</b>. If the system asks which program should open it, choose the <b>App Center</b> or <b>Software Install</b>. Then Quorvell is among your applications, and it keeps itself up to date.</p>
${!linux && linuxTar && html`<p>On any other Linux take the .tar.gz: right-click it, choose <b>Extract Here</b>, ${UNPACK}</p>`}
${linux && html`<p>On any other Linux take the AppImage: open its <b>Properties</b>, tick <b>Allow executing file as program</b>, and double-click it.</p>`}`,
    )
  }
  if (linux) {
    return note(
      'On Linux',
      html`<p>The AppImage is the whole app in one file. Open its <b>Properties</b>, tick <b>Allow executing file as program</b>, and double-click it.</p>
${linuxTar && html`<p>The .tar.gz is the same app in a folder, for systems that won’t start an AppImage.</p>`}`,
    )
  }
  if (!linuxTar) return null
  return note('On Linux', html`<p>Right-click the file, choose <b>Extract Here</b>, ${UNPACK}</p>`)
}
