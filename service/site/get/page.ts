import { type Html, html } from '../../../ground/pages/html.ts'
import { wholePage } from '../../page-frame/whole-page.ts'
import { type Installer, installerAddress } from '../installers.ts'

/**
 * A little window beside the game: it starts the download, says what the browser and Windows are going to ask, and
 * stays open while they do.
 */
export function getPage(installer: Installer): Html {
  const { name, megabytes } = installer
  const address = installerAddress(installer)
  return wholePage(
    {
      title: 'Downloading Quorvell',
      room: 'site/get',
      more: html`
<noscript><meta http-equiv="refresh" content="1; url=${address}"></noscript>`,
    },
    html`<body>
<main class="alone getting">
<p class="wordmark">Quor<b>vell</b></p>
<i class="ring" id="ring" aria-hidden="true"></i>
<h1 id="line" role="status">Your download is starting…</h1>
<p class="small">${name} · ${megabytes} MB</p>
<p class="small inline" id="again" hidden>Didn’t start? <a href="${address}">Download it here</a></p>
${name.endsWith('.exe') && STEPS}
<button type="button" class="button" data-look="plain" id="close" hidden>Close this window</button>
</main>
<script src="/get.js" data-start="${address}"></script>
</body>`,
  )
}

const STEPS = html`<ol class="steps" id="steps" hidden>
<li><b>Keep it.</b> If your browser says the file “isn’t commonly downloaded”, choose <b>Keep</b> from the download’s menu, then <b>Keep anyway</b>.</li>
<li><b>Open it</b> from your downloads.</li>
<li><b>“Windows protected your PC”?</b> Choose <b>More info</b>, then <b>Run anyway</b>. It means that Windows doesn’t know the publisher yet, not that anything is wrong.</li>
<li class="small">Where <b>Smart App Control</b> blocks it, this computer runs only signed apps. You can still play in the browser.</li>
</ol>`
