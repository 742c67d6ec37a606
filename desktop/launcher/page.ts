import { part } from '../../ground/browser/elements.ts'
import { startAccount } from './account.ts'
import { answered, app } from './app.ts'
import { showFacts } from './facts.ts'
import { followServer, startHosting } from './hosting.ts'
import { startJoining } from './join.ts'
import { openingPanel } from './opening.ts'
import { followPublicGames } from './public-games.ts'
import { followSavedGames } from './saved-games.ts'
import { knowService, openOutside } from './service.ts'
import { paintShare, startSharing } from './share.ts'
import { startSystems } from './systems.ts'
import { startUninstall } from './uninstall.ts'
import { checkNow, startUpdates, watchForUpdates } from './updates.ts'
import { drawWindowSize } from './window-size.ts'

openingPanel()
knowService(null)
followSavedGames()
startHosting()
startJoining()
followPublicGames()
openLinksOutside()
startUpdates()
startSharing()
followServer()
const config = answered(app.account.config())
config.then((known) => {
  part('copyright', HTMLElement).textContent = known?.ok ? (known.copyright ?? '') : ''
})
answered(app.info()).then((info) => info && showFacts(info))
drawWindowSize()
startSystems()
startUninstall()
startOnline()

/** What may wait for the service. */
async function startOnline(): Promise<void> {
  await startAccount(config)
  await checkNow({ quiet: true })
  watchForUpdates()
  const relay = await answered(app.relay.state())
  if (relay) paintShare(relay)
}

function openLinksOutside(): void {
  for (const link of document.querySelectorAll<HTMLElement>('[data-open]')) {
    link.addEventListener('click', () => openOutside(`/${link.dataset.open ?? ''}`))
  }
}
